import { render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "@/ui/register-themes";
import { FileHtmlPreview } from "./file-html-preview";
import { FileSourceView } from "./file-source-view";

interface PageProps {
  source: { html: string };
  onShouldStartLoadWithRequest: (request: { url: string }) => boolean;
}
let page: PageProps;
vi.mock("react-native-webview", () => ({
  WebView(props: PageProps) {
    page = props;
    return null;
  },
}));

const asked = (...urls: string[]) => urls.map((url) => page.onShouldStartLoadWithRequest({ url }));

test("an HTML file is loaded once, and leaves for nowhere", () => {
  const { rerender } = render(<FileHtmlPreview html="one" />);
  expect(asked("about:blank", "about:blank", "about:blank#part", "https://a.example/")).toEqual([
    true,
    false,
    true,
    false,
  ]);
  rerender(<FileHtmlPreview html="two" />);
  expect(asked("about:blank", "about:blank")).toEqual([true, false]);
});

test("a text is shown in numbered lines, and not at all when it is too large", () => {
  const place = { filename: "a.txt", location: { path: "a.txt" }, navigationRevision: 0, tooLargeMessage: "Too large" };
  const { rerender } = render(<FileSourceView {...place} content={"one\n"} size={4} />);
  expect(screen.getByText("one").parentElement?.parentElement?.textContent).toBe("1one");
  expect(screen.getByText("2")).toBeTruthy();
  rerender(<FileSourceView {...place} content="" size={2 ** 30} />);
  expect(screen.getByTestId("file-source-too-large").textContent).toBe("Too large");
});
