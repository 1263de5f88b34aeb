/*
 * Renders a whole diff document as on a phone, with Skia, the keyboard and the size of views
 * replaced by fakes. What the surface draws can be seen only as text gathered in `painted`;
 * headers and spoken labels are looked up in the page. The first test covers painting and folding,
 * the second taps, swipes and scrolling a comment clear of the keyboard. Both use the same files
 * and the same keyboard object.
 */
import { createEvent, fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { Dimensions } from "react-native";
import { beforeAll, expect, test, vi } from "vitest";
import "@/i18n/i18n";
import "@/ui/register-themes";
import type { CheckoutDiffFile, DiffLine } from "@/protocol/checkout-records";
import type { ReviewTarget } from "@/protocol/numbered-diff-rows";
import { measureViewsAs } from "../../../tests/fakes/measured-views";
import { DiffDocument } from "./diff-document";
import type { WorkingDiffMode } from "./diff-document-mode";

/**
 * Vitest lifts `vi.mock` above this line. That works because the fake reads `painted` only when
 * text is drawn, not when its factory runs.
 */
const painted: string[] = [];

/** Skia is native. What is written with it is kept as text. */
vi.mock("@shopify/react-native-skia", () => {
  const paint = { setColor() {} };
  const canvas = {
    drawRect() {},
    drawText: (text: string) => painted.push(text),
    save() {},
    restore() {},
    clipRect() {},
    translate() {},
  };
  const paragraph = {
    layout() {},
    paint() {},
    dispose() {},
    getLineMetrics: () => [],
    // Ten points for each character, the same as the font below: a range from 2 to 5 is 30 wide.
    getRectsForRange: (start: number, end: number) => [{ x: 0, width: (end - start) * 10 }],
  };
  // Its methods return the builder itself, so calls can be chained.
  const builder = {
    pushStyle: () => builder,
    addText: () => builder,
    pop: () => builder,
    build: () => paragraph,
    dispose() {},
  };
  const font = { getTextWidth: (text: string) => text.length * 10, setSubpixel() {}, setLinearMetrics() {} };
  const Skia = {
    Paint: () => paint,
    Color: (color: string) => color,
    XYWHRect: () => ({}),
    PictureRecorder: () => ({ beginRecording: () => canvas, finishRecordingAsPicture: () => ({}) }),
    ParagraphBuilder: { Make: () => builder },
  };
  const parts = { Canvas: () => null, Group: () => null, Picture: () => null, rect: () => ({}), ClipOp: {} };
  return { Skia, ...parts, matchFont: () => font, listFontFamilies: () => ["monospace"] };
});

/**
 * Shared and changeable: the second test swaps `shift.get` to raise the keyboard and does not put
 * it back, so a test added after it would start with the keyboard up.
 */
const keyboard = { shift: { get: () => 0 }, isMoving: { get: () => false } };
vi.mock("@/ui/keyboard/keyboard-shift", () => ({ useKeyboardShift: () => keyboard }));

beforeAll(() => measureViewsAs({ width: 400, height: 600 }));

const lines: DiffLine[] = [
  { type: "context", content: "one" },
  { type: "add", content: "two => 2" },
];
const toFile = (path: string): CheckoutDiffFile => {
  // The context line counts on both sides and the added one only on the new side, hence 1 and 2.
  // The added line is therefore number 2, which the tap test expects.
  const hunks = [{ oldStart: 1, oldCount: 1, newStart: 1, newCount: 2, lines }];
  return { path, isNew: false, isDeleted: false, additions: 1, deletions: 0, hunks };
};
/**
 * Both files have the same lines, so a label that matches is found once for each unfolded file.
 */
const files = [toFile("src/a.ts"), toFile("b.ts")];
const displayPreferences = { layout: "unified", wrapLines: false, codeFontSize: 12, monoFontFamily: "" } as const;

function Diff(mode: Omit<WorkingDiffMode, "kind">) {
  // The document only reports a new list of folded paths; without this state a click on a header
  // would change nothing.
  const [paths, setPaths] = useState<readonly string[]>([]);
  return (
    <DiffDocument
      files={files}
      displayPreferences={displayPreferences}
      mode={{ kind: "working", ...mode }}
      collapseState={{ paths, onChange: setPaths }}
    />
  );
}

test("a phone paints the lines, reads them out, and folds a file", async () => {
  render(<Diff />);
  // The surface is loaded late, so the first lookup has to wait for it.
  const header = await screen.findByTestId("diff-file-0-toggle");
  expect(painted).toContain("one");
  expect(screen.getAllByLabelText(/one \+ two => 2/)).toHaveLength(2);
  fireEvent.click(header);
  expect(screen.getAllByLabelText(/one \+ two => 2/)).toHaveLength(1);
  fireEvent.click(header);
  expect(screen.getAllByLabelText(/one \+ two => 2/)).toHaveLength(2);
});

test("a tap on a line begins a comment there, and a swipe does not", async () => {
  const onStartComment = vi.fn<(target: ReviewTarget) => void>();
  const reviewActions = {
    commentsByTarget: new Map(),
    editor: null,
    onStartComment,
    onEditComment: vi.fn<() => void>(),
    onCancelEditor: vi.fn<() => void>(),
    onSaveEditor: vi.fn<() => void>(),
    onDeleteComment: vi.fn<() => void>(),
    onWantOutdated: vi.fn<() => void>(),
  };
  const { rerender } = render(<Diff reviewActions={reviewActions} />);
  await screen.findByTestId("diff-file-0-toggle");
  const body = screen.getByTestId("diff-file-0-body");
  // On a phone an event has its one finger's place itself.
  const finger = (type: "touchStart" | "touchMove" | "touchEnd", pageY: number) =>
    fireEvent(
      body,
      Object.assign(createEvent[type](body, { changedTouches: [{ identifier: 1 }], touches: [] }), {
        pageX: 90,
        pageY,
        timestamp: pageY,
      }),
    );
  const touch = (fromY: number, toY: number) => {
    finger("touchStart", fromY);
    finger("touchEnd", toY);
  };
  // Starts at 57, on the second line, and ends at 88: 31 points away is too far for a tap.
  touch(30 + 18 + 9, 30 + 18 + 40);
  // This finger returns to 57 before it lifts, so comparing only start and end would take it for a
  // tap. The move in between has to count.
  finger("touchStart", 30 + 18 + 9);
  finger("touchMove", 30 + 18 + 40);
  finger("touchEnd", 30 + 18 + 9);
  expect(onStartComment).not.toHaveBeenCalled();
  // From 57 to 59: a finger that shifts by two points still taps.
  touch(30 + 18 + 9, 30 + 18 + 11);
  await vi.waitFor(() => expect(onStartComment).toHaveBeenCalledOnce());
  const target = onStartComment.mock.calls[0]![0];
  expect(target).toMatchObject({ filePath: "src/a.ts", lineNumber: 2, side: "new" });

  // The keyboard leaves a hundred points of the screen, and the comment ends 148 below its line.
  keyboard.shift.get = () => Dimensions.get("window").height - 100;
  rerender(<Diff reviewActions={{ ...reviewActions, editor: { target, commentId: null, body: "" } }} />);
  // The comment's lower edge is at 30 + 36 + 148 = 214. With 100 points left above the keyboard,
  // the view must scroll to 114 to show it.
  await vi.waitFor(() => expect(screen.getByTestId("git-diff-scroll").scrollTop).toBe(30 + 2 * 18 + 148 - 100));
});
