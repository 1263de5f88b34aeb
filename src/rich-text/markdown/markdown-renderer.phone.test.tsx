/*
 * Checks that a link is drawn inside the same text element as the words around it, since its
 * parent reads as the whole sentence, and that a press hands the link's address to the caller
 * once.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "@/ui/register-themes";
import { MarkdownRenderer } from "./markdown-renderer";

// Parts of a phone that do not load here.
vi.mock("@/device/clipboard", () => ({}));
vi.mock("react-native-webview", () => ({}));

test("a link is a part of the text around it", () => {
  const onLinkPress = vi.fn<(href: string) => boolean>(() => false);
  render(<MarkdownRenderer text="see [**this** page](https://a.test)" onLinkPress={onLinkPress} />);
  const link = screen.getByRole("link");
  fireEvent.click(link);
  expect(onLinkPress).toHaveBeenCalledExactlyOnceWith("https://a.test");
  expect(link.parentElement?.textContent).toBe("see this page");
});
