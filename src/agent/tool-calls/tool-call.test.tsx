/*
 * Draws single tool calls and checks what a user sees and what the owner is told: what unfolds,
 * which file a press opens, and when details come into sight or leave it. Each test starts in a
 * wide window, where details unfold below the row; one of them narrows it. Calls are drawn inside
 * the sheet's provider, without which the row throws.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "@/ui/register-themes";
import * as lineDiff from "@/rich-text/diff/line-diff";
import { ToolCall, type ToolCallProps } from "./tool-call";
import { ToolCallSheetProvider } from "./tool-call-sheet";

/**
 * No layout is computed in these tests, so the width is faked, and a resize event tells those who
 * listen.
 */
function resizeWindow(width: number) {
  vi.spyOn(document.documentElement, "clientWidth", "get").mockReturnValue(width);
  fireEvent(window, new Event("resize"));
}
beforeEach(() => resizeWindow(1024));

function show(props: Partial<ToolCallProps>) {
  // A change is laid over the first props, not over the change before it: metadata given by one is
  // gone with the next that leaves it out.
  const draw = (next: Partial<ToolCallProps>) => (
    <ToolCallSheetProvider>
      <ToolCall toolName="x" status="completed" {...props} {...next} />
    </ToolCallSheetProvider>
  );
  const { rerender, unmount } = render(draw({}));
  return { change: (next: Partial<ToolCallProps>) => rerender(draw(next)), unmount };
}

const badge = () => screen.getByTestId("tool-call-badge");
const press = () => fireEvent.click(screen.getAllByRole("button")[0]!);

test("a press unfolds what is known; the file's own button opens only the file", () => {
  const onOpenFilePath = vi.fn<(path: string) => void>();
  show({ detail: { type: "read", filePath: "/w/a.txt", content: "one\ntwo\n", offset: 9 }, cwd: "/w", onOpenFilePath });
  fireEvent.click(screen.getByRole("button", { name: "Open file" }));
  expect(onOpenFilePath).toHaveBeenCalledExactlyOnceWith("/w/a.txt");
  // Label and summary run together in the text: "Read" and "a.txt", the path as seen from /w.
  expect(badge().textContent).toBe("Reada.txt");
  press();
  expect(badge().textContent).toContain("one\ntwo");
});

test("a file lies where the command ran that names it", () => {
  const onOpenFilePath = vi.fn<(path: string) => void>();
  show({ detail: { type: "shell", command: "cat a.txt", cwd: "/w/docs" }, cwd: "/w", onOpenFilePath });
  fireEvent.click(screen.getByRole("button", { name: "Open file" }));
  expect(onOpenFilePath).toHaveBeenCalledExactlyOnceWith("/w/docs/a.txt");
});

test.each<Partial<ToolCallProps>>([{ detail: { type: "unknown", input: " ", output: null } }, { args: undefined }])(
  "of %j there is nothing to unfold",
  (call) => {
    show(call);
    expect(badge().querySelector("[aria-expanded]")).toBeNull();
  },
);

test.each<[call: Partial<ToolCallProps>, shown: string]>([
  [{ args: "Hm, let me see." }, "Hm, let me see."],
  [{ detail: { type: "unknown", input: null, output: null }, status: "failed", error: "gone" }, "Errorgone"],
  [{ detail: { type: "read", filePath: "a" } }, "No details"],
  [{ detail: { type: "shell", command: "ls\n\n", output: "\n\na\n" } }, "$ ls\n\na"],
  [{ detail: { type: "shell", command: "ls", output: "\n" } }, "$ ls"],
  [{ detail: { type: "edit", filePath: "a", oldString: "a\n", newString: "a\nb\n" } }, "a\n+b"],
  [{ detail: { type: "edit", filePath: "a", oldString: "a", newString: "a\n" } }, "a\n+"],
  [{ toolName: "ruvak.list_agents", args: {}, result: { count: 5 } }, "ResultCount5"],
  [{ args: { a: 1 }, result: "" }, 'Input{\n  "a": 1\n}'],
])("%j unfolds to %j", (call, shown) => {
  show(call);
  const header = badge().textContent;
  press();
  // What stood there before the press is cut off by its length, so that only the unfolded text is
  // compared.
  expect(badge().textContent.slice(header.length).trim()).toBe(shown);
});

test("the owner hears whether details are in sight, also when the row goes", () => {
  const onExpanded = vi.fn<(isExpanded: boolean) => void>();
  const onHover = vi.fn<(isHovered: boolean) => void>();
  const { unmount } = show({
    args: "Hm",
    onInlineDetailsExpandedChange: onExpanded,
    onInlineDetailsHoverChange: onHover,
  });
  press();
  expect(onExpanded).toHaveBeenLastCalledWith(true);
  // The closed row already reported false when it was first drawn. Unless that is forgotten, the
  // check after the second press would pass without a new report.
  onHover.mockClear();
  press();
  expect(onExpanded).toHaveBeenLastCalledWith(false);
  expect(onHover).toHaveBeenLastCalledWith(false);
  // Opened once more, so that the last report is true and only the removal of the row can bring
  // false.
  press();
  unmount();
  expect(onExpanded).toHaveBeenLastCalledWith(false);
});

test("in a compact window nothing unfolds below the row, unless it must", () => {
  resizeWindow(390);
  const { unmount } = show({ args: "Hm", defaultExpanded: true });
  expect(screen.queryByText("Hm")).toBeNull();
  unmount();
  show({ args: "Hm", defaultExpanded: true, forceInline: true });
  expect(screen.getByText("Hm")).toBeDefined();
});

test("an edit is compared once, however often its call is told anew", () => {
  const compare = vi.spyOn(lineDiff, "buildLineDiff");
  const detail = { type: "edit", filePath: "a", oldString: "x", newString: "y" } as const;
  const { change } = show({ detail, status: "running", defaultExpanded: true });
  // Each detail is a new object with equal texts, so the row is drawn again each time, and the
  // comparison has to survive a change of the object's identity.
  for (const metadata of [{ a: 1 }, { a: 2 }]) change({ detail: { ...detail }, metadata, status: "running" });
  change({ detail: { ...detail }, status: "completed" });
  expect(compare).toHaveBeenCalledTimes(1);
});
