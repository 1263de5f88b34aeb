/*
 * Tries the review of a diff as a person would use it: the real controller, threads and draft
 * store run together, and only the diffs are made up. `Review` hands its newest actions out to
 * `actions`, through which the helpers start comments, while typing and keys go to the field in
 * the page. `readLine` then tells what stands below a line. The last test runs the controller
 * without a page, to compare the two layouts.
 */
import { act, fireEvent, render, renderHook, screen } from "@testing-library/react";
import { Profiler, useLayoutEffect } from "react";
import { beforeEach, expect, test } from "vitest";
import "@/ui/register-themes";
import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import { buildNumberedDiffHunks } from "@/protocol/numbered-diff-rows";
import { getReviewDraftStore } from "@/session/reviews/review-draft-store";
import { toHeadTarget } from "./head-target";
import { InlineReviewThread } from "./inline-review-thread";
import { getInlineReviewThreadState } from "./inline-review-thread-state";
import type { ReviewActions } from "./review-actions";
import { useInlineReviewController } from "./use-inline-review-controller";

function toFile(...lines: string[]): CheckoutDiffFile {
  const hunk = { oldStart: 0, oldCount: 0, newStart: 1, newCount: lines.length };
  const added = lines.map((content) => ({ type: "add" as const, content }));
  return { path: "a", isNew: true, isDeleted: false, additions: 0, deletions: 0, hunks: [{ ...hunk, lines: added }] };
}

const uncommitted = "review:server=s:workspace=w:mode=uncommitted:base=:ignoreWhitespace=false";
/**
 * The keys differ only in their mode, as when a commit moves the same work from one comparison to
 * the other.
 */
const committed = uncommitted.replace("uncommitted", "base");
let actions: ReviewActions;
const follow = (next: ReviewActions) => void (actions = next);
/**
 * It is never set back, so a test must compare it with an earlier count.
 */
let drawings = 0;

interface Props {
  file: CheckoutDiffFile;
  reviewDraftKey?: string;
  isComparisonChosen?: boolean;
}

/** All lines of a file, with what is said of them. */
function Review({ file, reviewDraftKey = uncommitted, isComparisonChosen = false }: Props) {
  const diffFiles = [file];
  const reviewActions = useInlineReviewController({ reviewDraftKey, diffFiles, isComparisonChosen });
  // Layout effects have run by the time `act` returns, so `actions` is that of the last drawing
  // when a test reads it.
  useLayoutEffect(() => follow(reviewActions), [reviewActions]);
  return buildNumberedDiffHunks(file)[0]!.lines.map(({ newCell }) => (
    <section key={newCell!.content} aria-label={newCell!.content}>
      <InlineReviewThread reviewTarget={newCell!} reviewActions={reviewActions} height={88} />
    </section>
  ));
}

const file = toFile("one", "two");
const targets = buildNumberedDiffHunks(file)[0]!.lines.map(({ newCell }) => newCell!);
const start = (line: number) => act(() => actions.onStartComment(targets[line]!));
/**
 * Null without an editor, and it throws if there are two, so each use also checks that only one is
 * open.
 */
const field = () => screen.queryByRole<HTMLTextAreaElement>("textbox");
const type = (value: string) => fireEvent.input(field()!, { target: { value } });
const press = (key: string, more = {}) => fireEvent.keyDown(field()!, { key, ...more });
const readLine = (name: string) => {
  // The matches come in the order of the page, which shows whether the editor stands in a
  // comment's place or last. The buttons' ids go on with "edit" or "delete" and do not match.
  const texts = [...screen.getByLabelText(name).querySelectorAll("[data-testid^=review-comment-msg], textarea")];
  return texts.map((each) => (each instanceof HTMLTextAreaElement ? `[${each.value}]` : each.textContent));
};

// The store outlives a test, and comments saved in one would show up in the next.
beforeEach(() => getReviewDraftStore().setState({ comments: {} }));

test("comments are written, changed and deleted, and typing draws nothing", () => {
  render(
    <Profiler id="review" onRender={() => (drawings += 1)}>
      <Review file={file} />
    </Profiler>,
  );
  for (const text of ["first", "second"]) {
    start(0);
    type(text);
    press("Enter", { ctrlKey: true });
  }
  expect(readLine("one")).toEqual(["first", "second"]);

  fireEvent.click(screen.getAllByTestId(/^review-comment-edit/)[0]!);
  expect(readLine("one")).toEqual(["[first]", "second"]);
  const height = (line: number) =>
    getInlineReviewThreadState({ reviewTarget: targets[line], reviewActions: actions })?.height;
  // The first comment has given way to the editor: one comment of 72, the editor's 132, one gap of
  // 6 and twice the padding of 8 make 226. The second line has no thread, and so no height.
  expect([height(0), height(1)]).toEqual([72 + 132 + 6 + 16, undefined]);
  const [before, drawn] = [actions, drawings];
  type("first of all");
  // The text was not empty before either, so even the save button has no reason to be drawn again.
  expect([actions === before, drawings]).toEqual([true, drawn]);

  // None of these may close the editor: Escape belongs to the input method while it composes,
  // Enter alone is a new line, and a single space is nothing to save.
  press("Escape", { isComposing: true });
  press("Enter");
  type(" ");
  press("Enter", { metaKey: true });
  expect(readLine("one")).toEqual(["[ ]", "second"]);
  type("first of all");
  press("Enter", { metaKey: true });
  fireEvent.click(screen.getAllByTestId(/^review-comment-delete/)[1]!);
  expect(readLine("one")).toEqual(["first of all"]);
});

test("what was begun is there again, until it is given up", () => {
  const { rerender } = render(<Review file={file} />);
  start(0);
  type("In the middle of a sen");
  // Leaving the first line for another drops nothing, since its text was changed. The empty one on
  // "two" is forgotten in turn when the first is opened again.
  start(1);
  expect(readLine("two")).toEqual(["[]"]);
  start(0);
  // An agent writes above, and commits.
  rerender(<Review file={toFile("new", "two", "one")} />);
  // The editor goes along to the other comparison because the person did not choose it. With
  // `isComparisonChosen`, below, the same kind of change closes it, but the text is kept.
  rerender(<Review file={toFile("new", "two", "one")} reviewDraftKey={committed} />);
  expect(readLine("one")).toEqual(["[In the middle of a sen]"]);
  rerender(<Review file={file} reviewDraftKey={uncommitted} isComparisonChosen />);
  expect(field()).toBeNull();
  start(0);
  expect(readLine("one")).toEqual(["[In the middle of a sen]"]);
  press("Escape");
  start(0);
  expect(readLine("one")).toEqual(["[]"]);
});

test("a comment that is being written stays where its line was, and then stands above the file's lines", () => {
  const { rerender, unmount } = render(<Review file={file} />);
  const readHead = () => getInlineReviewThreadState({ reviewTarget: toHeadTarget("a"), reviewActions: actions });
  start(1);
  type("Why t");
  rerender(<Review file={toFile("one", "2")} />);
  // "two" is gone and "2" has its place, so the editor moves to that line and says so.
  expect([actions.editor, readLine("2")]).toMatchObject([{ isLineGone: true }, ["[Why t]"]]);
  type("Why two?");
  // A view that comes back, as after a reload, has it open.
  unmount();
  render(<Review file={toFile("one", "2")} />);
  expect(readLine("2")).toEqual(["[Why two?]"]);
  press("Enter", { ctrlKey: true });
  // Once saved, the comment no longer holds the place: it still belongs to "two", which is not
  // found, and so it goes to the file's head.
  expect([readLine("2"), readHead()?.comments]).toMatchObject([[], [{ body: "Why two?", lineText: "two" }]]);
});

test("what was said of an unchanged line's old side is to be seen also where the line stands once", () => {
  // An unchanged line with another number on each side, 1 and 3, so its old and new sides are
  // different targets.
  const hunk = {
    oldStart: 1,
    oldCount: 1,
    newStart: 3,
    newCount: 1,
    lines: [{ type: "context" as const, content: "x" }],
  };
  const diffFiles = [{ ...file, hunks: [hunk] }];
  const { oldCell, unifiedCell } = buildNumberedDiffHunks(diffFiles[0]!)[0]!.lines[0]!;
  const options = { reviewDraftKey: uncommitted, diffFiles, isComparisonChosen: false };
  const useReview = ({ layout }: { layout: "split" | "unified" }) => useInlineReviewController({ ...options, layout });
  const { result, rerender } = renderHook(useReview, { initialProps: { layout: "split" } });
  const read = (reviewTarget: typeof oldCell) =>
    getInlineReviewThreadState({ reviewTarget, reviewActions: result.current });
  act(() => result.current.onStartComment(oldCell!));
  // Each step has its own `act`, since saving needs the editor that the step before has opened and
  // drawn.
  act(() => result.current.onSaveEditor("Why?"));
  act(() => result.current.onStartComment(oldCell!));
  // In the split layout all is kept under the old side's key, and the unified cell finds nothing
  // under its own. The other layout must bring both the comment and the open editor there.
  expect([read(oldCell)?.comments.length, read(unifiedCell)]).toEqual([1, null]);
  rerender({ layout: "unified" });
  expect(read(unifiedCell)).toMatchObject({ comments: [{ body: "Why?" }], hasEditor: true });
});
