import { getWebProps } from "react-native-unistyles/web";
import { syntaxTokenStyleFor } from "./syntax-token-style";
import type { HighlightToken } from "@/base/code/highlight-code";

/**
 * A run within a text. Code has thousands of them, and a bare element costs a tenth of what the app's own text
 * component does.
 */
export function TokenSpan({ text, style }: HighlightToken) {
  const themed = syntaxTokenStyleFor(style);
  return themed ? <span className={getWebProps(themed as object).className}>{text}</span> : text;
}
