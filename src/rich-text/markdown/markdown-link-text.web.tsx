import { useState, type CSSProperties, type MouseEvent } from "react";
import { Text, type TextStyle } from "react-native";
import { isHttpUrl } from "@/base/http-url";
import type { MarkdownLinkTextProps } from "./markdown-link-text-props";

const underlined: TextStyle = { textDecorationLine: "underline" };
const plain: CSSProperties = { color: "inherit", textDecoration: "none" };

/**
 * A link on a page. The browser shows where it leads and copies its address, but never follows it: `onPress` decides
 * what happens. Only web addresses are given to the browser.
 */
export function MarkdownLinkText({ href, style, onPress, children }: MarkdownLinkTextProps) {
  const [hovered, setHovered] = useState(false);
  const press = (event: MouseEvent) => {
    event.preventDefault();
    event.stopPropagation();
    onPress();
  };
  return (
    <a
      {...(isHttpUrl(href) ? { href } : { role: "link", tabIndex: 0 })}
      onClick={press}
      onAuxClick={(event) => event.button === 1 && press(event)}
      onMouseEnter={() => setHovered(true)}
      onMouseLeave={() => setHovered(false)}
      style={plain}
    >
      <Text style={hovered ? [style, underlined] : style}>{children}</Text>
    </a>
  );
}
