/*
 * Checks what the diff painters draw by recording their calls in place of a canvas. `layOut`
 * builds the body of a one-file diff with the real document builder, `record` gives a canvas that
 * notes texts and rectangles as strings, and the tests compare these. With ten points for a
 * letter, 18 for a line and 400 for the view, the expected places can be worked out by hand.
 */
import { expect, test } from "vitest";
import type { CheckoutDiffFile, DiffLine } from "@/protocol/checkout-records";
import { DiffDocumentBuilder } from "../model/build-diff-document";
import type { DiffDocumentLook } from "../model/diff-look";
import { createDiffTextMeasurer } from "../model/text-measurer";
import type { DiffCanvas } from "./diff-canvas";
import type { DiffPalette } from "./diff-palette";
import { getCodeArea, paintBackgrounds, paintCode, paintGutters, type CodeColumn } from "./paint-diff";

/**
 * Names in place of real colours, so that a recorded string tells which entry was used.
 */
const palette: DiffPalette = {
  surface: "surface",
  border: "border",
  foreground: "foreground",
  foregroundMuted: "muted",
  addition: "green",
  deletion: "red",
  additionBackground: "light green",
  deletionBackground: "light red",
  emptyBackground: "empty",
  selection: "selection",
  syntax: new Map([["keyword", "violet"]]),
};

/** Ten points for each letter. */
const measurer = createDiffTextMeasurer((text) => text.length * 10);

function layOut(lines: DiffLine[], look: Partial<DiffDocumentLook> = {}) {
  const hunks = [{ oldStart: 1, oldCount: 9, newStart: 1, newCount: 9, lines }];
  const file: CheckoutDiffFile = { path: "a", isNew: false, isDeleted: false, additions: 0, deletions: 0, hunks };
  const typography = { family: "monospace", size: 12, lineHeight: 18 };
  const labels = { binary: "", tooLarge: "" };
  const whole = {
    layout: "unified",
    wrapLines: false,
    viewportWidth: 400,
    typography,
    measurer,
    labels,
    ...look,
  } as const;
  return new DiffDocumentBuilder(whole).build({ files: [file], collapsedFilePaths: new Set() }).files[0]!.body!;
}

/** Every text with its place and colour, and every rectangle that is not of the ground. */
function record() {
  const texts: string[] = [];
  const rects: string[] = [];
  const canvas: DiffCanvas = {
    fillText: (text, x, baseline, color) => texts.push(`${text} ${x} ${Math.round(baseline)} ${color}`),
    fillRect: (x, y, width, height, color) => rects.push(`${x} ${y} ${width} ${height} ${color}`),
    clip: (_x, _width, _shift, paint) => paint(),
  };
  return { canvas, texts, rects };
}

test("lines are painted in their colours, without tabs and with what is selected", () => {
  const tokens = [
    { text: "\tif", style: "keyword" },
    { text: " (a)", style: "constructor" },
  ];
  const body = layOut([
    { type: "header", content: "@@" },
    { type: "add", content: "\tif (a)", tokens },
    { type: "remove", content: "b" },
  ]);
  const { canvas, texts, rects } = record();
  // Starts below the header, which is 18 high, so the added line is painted at 0 and the removed
  // one at 18.
  const band = { canvas, palette, body, top: 18, height: 36 };
  // Rows count from the body's start, not the band's: row 1 is the added line, after the header.
  paintCode(band, { column: "unified", from: 0, to: 364, readSelection: (row) => (row === 1 ? [1, 3] : null) });
  // Code starts at 36 and the tab takes 40, so "if" stands at 76. Its baseline is 0.78 × 18 =
  // 14.04, rounded.
  expect(texts).toEqual(["if 76 14 violet", " (a) 96 14 foreground", "b 36 32 foreground"]);
  expect(rects).toEqual(["76 0 20 18 selection"]);
  // Emptied in place, since the canvas goes on pushing into this same array. The rectangles stay,
  // hence `toContain` below.
  texts.length = 0;
  paintGutters(band);
  // Numbers end 7 before the gutter's edge: 28 - 7 - 10 = 11. Both are 1, as each side counts its
  // own lines.
  expect(texts).toEqual(["1 11 14 green", "1 11 32 red"]);
  paintBackgrounds(band);
  expect(rects).toContain("0 0 400 18 light green");
  expect(rects).toContain("0 36 400 1 border");
});

test("side by side, each column has its own cells, and a missing line is empty", () => {
  const body = layOut(
    [
      { type: "remove", content: "old" },
      { type: "add", content: "new" },
      { type: "add", content: "more" },
    ],
    { layout: "split" },
  );
  const paint = (column: CodeColumn) => {
    const { canvas, texts } = record();
    paintCode({ canvas, palette, body, top: 0, height: 100 }, { column, from: 0, to: 200 });
    return texts.map((text) => text.split(" ").slice(0, 2).join(" "));
  };
  // The header has a single cell even in this layout, so it is painted with "unified" and with
  // neither side.
  expect([paint("unified"), paint("left"), paint("right")]).toEqual([["@@ 36"], ["old 36"], ["new 236", "more 236"]]);
  expect(getCodeArea(body, "right")).toEqual({ x: 236, width: 164 });
  const { canvas, rects } = record();
  paintBackgrounds({ canvas, palette, body, top: 0, height: 100 });
  expect(rects).toContain("0 36 200 18 empty");
});

test.each([
  ["a plain line", "x".repeat(900_000)],
  ["a line with odd characters", "x".repeat(450_000) + "\té" + "x".repeat(449_998)],
])("of %s that is endless only the part in view is painted", (_, content) => {
  const body = layOut([{ type: "add", content }]);
  const { canvas, texts } = record();
  // 300 points from the middle of 9,000,000, which is room for 30 letters.
  paintCode({ canvas, palette, body, top: 0, height: 18 }, { column: "unified", from: 4_499_900, to: 4_500_200 });
  const painted = texts.map((text) => text.split(" ")[0]).join("");
  // Fewer than 30 may do: the tab takes the room of four letters unpainted, which leaves 10 before
  // it and 16 after.
  expect(painted.length).toBeGreaterThanOrEqual(25);
  expect(painted.length).toBeLessThan(40);
});
