/*
 * Drives TextSelection with synthetic scroll and pointer events on a small DOM tree, against a
 * real model of one added line. It shows that a touch after a lone scroll event still counts as a
 * tap, while one after two events in quick succession does not.
 */
import { expect, test, vi } from "vitest";
import type { ReviewTarget } from "@/protocol/numbered-diff-rows";
import { DiffDocumentBuilder } from "../model/build-diff-document";
import { createDiffTextMeasurer } from "../model/text-measurer";
import type { PaintedBodies } from "./painted-bodies";
import { TextSelection } from "./text-selection";

test("a finger that stops a moving diff begins no comment", () => {
  const hunks = [
    { oldStart: 1, oldCount: 0, newStart: 1, newCount: 1, lines: [{ type: "add" as const, content: "a" }] },
  ];
  const model = new DiffDocumentBuilder({
    layout: "unified",
    wrapLines: false,
    viewportWidth: 400,
    typography: { family: "monospace", size: 12, lineHeight: 18 },
    measurer: createDiffTextMeasurer((text) => text.length * 10),
    labels: { binary: "", tooLarge: "" },
  }).build({
    files: [{ path: "a", isNew: false, isDeleted: false, additions: 1, deletions: 0, hunks }],
    collapsedFilePaths: new Set(),
  });
  const view = document.createElement("div");
  const lines = view.appendChild(document.createElement("div"));
  // Presses are ignored unless their target carries this attribute.
  lines.dataset["diffLines"] = "";
  document.body.append(view);
  // Stands in for the painter with the two methods that TextSelection calls.
  const bodies = { select() {}, offsetOf: () => 0 } as unknown as PaintedBodies;
  const startComment = vi.fn<(target: ReviewTarget) => void>();
  const selection = new TextSelection(view, bodies, () => {});
  selection.update(model, startComment);
  // The events bubble because the press is heard on the view and the release on the window.
  const tap = () => {
    for (const type of ["pointerdown", "pointerup"])
      lines.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerType: "touch", clientX: 90, clientY: 40 }));
  };

  // A single step keeps the reader's place while files change.
  view.dispatchEvent(new Event("scroll"));
  tap();
  expect(startComment).toHaveBeenCalledOnce();
  // This follows the first scroll event within MOVING_MS, so the view now counts as moving and the
  // call count stays at one.
  view.dispatchEvent(new Event("scroll"));
  tap();
  expect(startComment).toHaveBeenCalledOnce();
  selection.dispose();
  view.remove();
});
