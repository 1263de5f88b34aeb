/*
 * Draws markdown into a page and checks the text that shows, where a press leads, how details
 * open, and how much is drawn again when a text grows. A mock takes the place of window.open
 * before each test, so its calls tell what would have opened. The tests on growth count calls to
 * the drawing rules, because the page looks the same whether or not a block was drawn again.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "@/ui/register-themes";
import { createAssistantMarkdownParser } from "./markdown-parser";
import { MarkdownRenderer } from "./markdown-renderer";
import { createSharedMarkdownRules, type MarkdownRules } from "./markdown-rules";

const open = vi.fn<typeof window.open>();
beforeEach(() => {
  open.mockReset();
  vi.stubGlobal("open", open);
});

const shownText = (text: string) => render(<MarkdownRenderer text={text} />).container.textContent;

test.each([
  ["a **b** _c_ ~~d~~ `e` \\*", "a b c d e *"],
  ["one\ntwo", "one\ntwo"],
  ["<b>raw</b>", "<b>raw</b>"],
  ["3) a\n4) b\n   - c", "3)a4)b•c"],
  ["| a |\n| - |\n| b |", "ab"],
  ["[a](file:///b)", "[a](file:///b)"],
  ["", ""],
])("%j shows as %j", (text, shown) => {
  expect(shownText(text)).toBe(shown);
});

// The second column is what the caller's handler returns: true lets the address open, false keeps
// it closed, and undefined means that no handler is passed at all. A mail address without a
// handler opens nothing.
test.each([
  ["[a](https://b.test/)", undefined, "https://b.test/"],
  ["see https://b.test", undefined, "https://b.test"],
  ["[a](https://b.test/)", true, "https://b.test/"],
  ["[a](https://b.test/)", false, undefined],
  ["[a](mailto:a@b.test)", undefined, undefined],
  ["[a]\n<details>b</details>\n\n[a]: https://b.test/", undefined, "https://b.test/"],
  ['<a href="https://b.test/"><img src="https://b.test/c.png" width="9" height="9"></a>', undefined, "https://b.test/"],
])("a press on %j, to which the caller says %j, opens %j", (text, answer, opened) => {
  const onLinkPress = answer === undefined ? undefined : () => answer;
  render(<MarkdownRenderer text={text} onLinkPress={onLinkPress} />);
  fireEvent.click(screen.getByRole("link"));
  // The whole list of calls is compared, so a second opening of the same address would fail too.
  expect(open.mock.calls.map(([address]) => address)).toEqual(opened ? [opened] : []);
});

test.each([
  ["link", "https://b.test/"],
  ["button", "docs/b.md"],
])("the keyboard can press an image, which is a %s when it leads to %s", (role, href) => {
  const onLinkPress = vi.fn<() => boolean>(() => false);
  const text = `<a href="${href}"><img src="https://b.test/c.png" width="9" height="9"></a>`;
  render(<MarkdownRenderer text={text} onLinkPress={onLinkPress} />);
  const image = screen.getByRole(role);
  expect(image.getAttribute("href")).toBe(role === "link" ? href : null);
  // fireEvent returns false when the click was cancelled: the browser must not follow the href by
  // itself after the handler has answered.
  expect(fireEvent.click(image)).toBe(false);
  expect(onLinkPress).toHaveBeenCalledExactlyOnceWith(href);
});

const press = (name: string) => fireEvent.click(screen.getByRole("button", { name }));

test("details open and close, also within others", () => {
  render(
    <MarkdownRenderer text="<details><summary>One</summary>\n\n**a**\n<details><summary>Two</summary>b</details></details>" />,
  );
  expect(screen.queryByText("a")).toBeNull();
  press("One");
  press("Two");
  expect(screen.getByText("b")).toBeTruthy();
  // Closing the outer details removes the inner body as well, although the inner one was left
  // open.
  press("One");
  expect(screen.queryByText("b")).toBeNull();
});

/** Draws a text that grows, and tells which nodes each step drew. */
function drawSteps(steps: string[], types: (keyof MarkdownRules)[]): number[] {
  let drawn = 0;
  // A set of its own, so that the counting wrappers below do not end up in the rules that other
  // texts share.
  const rules: MarkdownRules = createSharedMarkdownRules();
  for (const type of types) {
    const rule = rules[type] as (...args: unknown[]) => never;
    rules[type] = (...args: unknown[]) => {
      drawn += 1;
      return rule(...args);
    };
  }
  const markdownParser = createAssistantMarkdownParser({ streaming: true });
  const draw = (text: string) => <MarkdownRenderer text={text} rules={rules} markdownParser={markdownParser} />;
  const { rerender } = render(draw(""));
  return steps.map((text) => {
    // Set back before each step, so a step reports its own drawings and not the sum so far.
    drawn = 0;
    rerender(draw(text));
    return drawn;
  });
}

test("what arrives draws the block that it belongs to, and no other", () => {
  // The 199 finished paragraphs and the tail make 200 drawings in the first step. The next two
  // steps change nothing but the tail, so each draws one.
  const text = "Some *words*\n\n".repeat(199);
  // The block before a new one is drawn once more: it is the last no longer.
  expect(drawSteps([`${text}a`, `${text}a b`, `${text}a b **c`, `${text}a b\n\nc`], ["paragraph"])).toEqual([
    200, 1, 1, 2,
  ]);
  // The same holds within a single block: 99 items and the tail give 100 drawings, and a longer
  // tail draws one item and not the whole list.
  const list = "- item\n".repeat(99);
  expect(drawSteps([`${list}- a`, `${list}- a b`], ["list_item"])).toEqual([100, 1]);
});
