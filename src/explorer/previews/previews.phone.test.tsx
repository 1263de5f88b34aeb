/*
 * Checks the HTML preview and the source view as rendered components. The WebView is replaced by
 * one that draws nothing and leaves its latest props in `page`, so a test can put addresses to the
 * navigation callback itself. The tests of the source view read what is on the screen, or the
 * scroll offset once timers have run.
 */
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

/**
 * The addresses are asked in order, and the order counts: the same address can get another answer
 * the second time.
 */
const asked = (...urls: string[]) => urls.map((url) => page.onShouldStartLoadWithRequest({ url }));

test("an HTML file is loaded once, and leaves for nowhere", () => {
  const { rerender } = render(<FileHtmlPreview html="one" />);
  expect(asked("about:blank", "about:blank", "about:blank#part", "https://a.example/")).toEqual([
    true,
    false,
    true,
    false,
  ]);
  // New HTML gives the page one more first load, which is again used up by the first
  // `about:blank`.
  rerender(<FileHtmlPreview html="two" />);
  expect(asked("about:blank", "about:blank")).toEqual([true, false]);
});

test("a text is shown in numbered lines, and not at all when it is too large", () => {
  const place = { filename: "a.txt", location: { path: "a.txt" }, navigationRevision: 0, tooLargeMessage: "Too large" };
  const { rerender } = render(<FileSourceView {...place} content={"one\n"} size={4} />);
  expect(screen.getByText("one").parentElement?.parentElement?.textContent).toBe("1one");
  expect(screen.getByText("2")).toBeTruthy();
  // The size decides here, not the text: 2 ** 30 bytes is over the limit of either platform,
  // though the content is empty.
  rerender(<FileSourceView {...place} content="" size={2 ** 30} />);
  expect(screen.getByTestId("file-source-too-large").textContent).toBe("Too large");
});

test("the view goes to a line for each time that it is opened, and not when the file grows", () => {
  vi.useFakeTimers();
  const file = { filename: "a.txt", location: { path: "a.txt", lineStart: 2 }, size: 4, tooLargeMessage: "" };
  const { container, rerender } = render(<FileSourceView {...file} navigationRevision={0} content={"one\ntwo"} />);
  const view = container.firstElementChild!;
  // A second of fake time passes before the offset is read, so that scrolling put off by a timer
  // has been done.
  const readPlace = () => {
    vi.advanceTimersByTime(1000);
    return view.scrollTop;
  };
  const place = readPlace();
  expect(place).toBeGreaterThan(0);
  // Back at the top, a second jump would show. A longer text with the same revision must leave the
  // offset at 0, and a new revision must bring it back to `place`.
  view.scrollTop = 0;
  rerender(<FileSourceView {...file} navigationRevision={0} content={"one\ntwo\nthree"} />);
  expect(readPlace()).toBe(0);
  rerender(<FileSourceView {...file} navigationRevision={1} content={"one\ntwo\nthree"} />);
  expect(readPlace()).toBe(place);
  vi.useRealTimers();
});

test("a line of very many parts has no colours", async () => {
  const file = { filename: "a.json", location: { path: "a.json" }, navigationRevision: 0, tooLargeMessage: "" };
  // Five characters 400 times make a line of 2000, far below the size at which a whole file loses
  // its colours.
  const long = "[1,2]".repeat(400);
  render(<FileSourceView {...file} content={`[1]\n${long}`} size={2000} />);
  // A "[" that stands alone shows that the short line has been split into coloured parts. Only
  // then does it mean something that the long line is still in one piece.
  await screen.findByText("[");
  expect(screen.getByText(long)).toBeTruthy();
});
