/*
 * Checks the diff document from its records to what a reader copies: heights and widths, wrapping,
 * reuse between builds, scroll position after a new layout, and selection. `fileOf` turns git-like
 * lines into a record, `createLook` gives the measures, and `DiffDocumentBuilder` lays them out. A
 * made-up measurer replaces real fonts, so expected positions can be worked out by hand. Recurring
 * numbers are 30 for a file header, 18 for a line, 1 below each unfolded body, and 28 plus 16
 * beside the code.
 */
import { describe, expect, test } from "vitest";
import type { CheckoutDiffFile, DiffLine } from "@/protocol/checkout-records";
import { buildSplitDiffRows } from "@/protocol/numbered-diff-rows";
import { toHeadTarget } from "../reviews/head-target";
import type { ReviewActions } from "../reviews/review-actions";
import { DiffDocumentBuilder } from "./build-diff-document";
import type { DiffDocumentModel } from "./diff-document";
import type { DiffDocumentLook } from "./diff-look";
import type { DiffLineRow } from "./file-body";
import { countRows, forEachRow } from "./line-rows";
import { measureText, nearestOffset, wrapText } from "./measured-text";
import { resolveRelayoutScrollTop } from "./scroll-anchor";
import { hitTestDiffDocument, selectAllSource, selectedSourceText, selectWord, type DiffHit } from "./selection";
import { createDiffTextMeasurer } from "./text-measurer";

const wide = /[\u{3000}-\u{10ffff}]/gu;
/**
 * Counts calls of the measuring callback, so that a test can tell reused lines from ones measured
 * afresh. It is shared by the whole file: set it to 0 just before the build in question.
 */
let measured = 0;
/** Ten points for each letter, and twenty for a wide one. */
const measurer = createDiffTextMeasurer((text) => {
  measured += 1;
  return 10 * (text.length + (text.match(wide)?.length ?? 0));
});

function createLook(look: Partial<DiffDocumentLook> = {}): DiffDocumentLook {
  return {
    layout: "unified",
    wrapLines: false,
    viewportWidth: 400,
    typography: { family: "monospace", size: 12, lineHeight: 18 },
    measurer,
    labels: { binary: "Binary file", tooLarge: "Too large" },
    ...look,
  };
}

/**
 * The first character of a test line decides its type and is then cut off, so " x" is a context
 * line with the content "x".
 */
const types = { "-": "remove", "+": "add", " ": "context", "@": "header" } as const;

/** Each line as git prints it. */
function fileOf(path: string, lines: string[], rest: Partial<CheckoutDiffFile> = {}): CheckoutDiffFile {
  const parsed = lines.map((line): DiffLine => ({
    type: types[line[0] as keyof typeof types],
    content: line.slice(1),
  }));
  // No lines means no hunk at all, which is how an empty file is made. The starts and counts are
  // the same whatever the lines are.
  const hunks = parsed.length > 0 ? [{ oldStart: 1, oldCount: 9, newStart: 1, newCount: 9, lines: parsed }] : [];
  return { path, isNew: false, isDeleted: false, additions: 0, deletions: 0, hunks, ...rest };
}

const none = new Set<string>();
/**
 * Needs an unfolded file, since a folded one has a null body. The cast holds for files with lines,
 * not for a binary one, whose row is a status with a label.
 */
const rowsOf = (model: DiffDocumentModel, index = 0) => model.files[index]!.body!.rows as readonly DiffLineRow[];
const lineNames = (count: number, prefix = " line ") => Array.from({ length: count }, (_, index) => prefix + index);

test("files stand below each other, each as high as what it shows", () => {
  const files = [
    fileOf("folded", ["+a"]),
    fileOf("empty", []),
    fileOf("logo.png", ["+a"], { status: "binary" }),
    fileOf("__proto__", ["@@", "+a", "-b"]),
  ];
  const model = new DiffDocumentBuilder(createLook()).build({ files, collapsedFilePaths: new Set(["folded"]) });
  // The folded file is its header alone. The empty one still has the 1 below its body, and the
  // binary one has a status row of 42. The path "__proto__" would go astray as a key of a plain
  // object.
  expect(model.files.map(({ top, bottom }) => bottom - top)).toEqual([30, 31, 30 + 42 + 1, 30 + 3 * 18 + 1]);
  expect(model.height).toBe(30 + 31 + 73 + 85);
  expect(model.files[2]!.body!.rows[0]).toMatchObject({ label: "Binary file" });
});

test("rows are counted as they are built, side by side too", () => {
  let seed = 1;
  // A small generator with a fixed seed, so each run tests the same files. The product stays far
  // below 2^53 and is therefore exact. The first draw is 16807 % 12 = 7, so the first file has
  // seven lines; later ones have 0 to 11.
  const next = (limit: number) => (seed = (seed * 16_807) % 2_147_483_647) % limit;
  for (let round = 0; round < 50; round += 1) {
    const lines = Array.from({ length: next(12) }, (_, index) => "-+ @"[next(4)]! + index);
    const file = fileOf("a", lines);
    const rows = buildSplitDiffRows(file);
    const seen: unknown[] = [];
    forEachRow(file, "split", (...texts) => seen.push(texts));
    expect(countRows(file, "split")).toBe(rows.length);
    // `forEachRow` passes one text for a heading row and two for a pair, where a side without a
    // line is undefined.
    expect(seen).toEqual(
      rows.map((row) => (row.kind === "header" ? [row.content] : [row.left?.content, row.right?.content])),
    );
  }
});

const measure = (text: string) => measureText(text, measurer);

/**
 * The text is measured anew in each round, so the time covers measuring as well as wrapping. The
 * fastest of five rounds is the one least disturbed by other work.
 */
const timeToWrap = (text: string) => {
  let best = Infinity;
  for (let round = 0; round < 5; round += 1) {
    const start = performance.now();
    wrapText(measure(text), 500);
    best = Math.min(best, performance.now() - start);
  }
  return best;
};

describe("a line of text", () => {
  test("breaks between characters as readers see them", () => {
    // Nine letters of 10 fit into 95, hence a new line at every ninth.
    expect(wrapText(measure("x".repeat(30)), 95)).toEqual([0, 9, 18, 27]);
    expect(wrapText(measure("漢字漢字"), 45)).toEqual([0, 2]);
    // Not even one character fits into 5, yet each line takes one; otherwise wrapping would never
    // get to the end.
    expect(wrapText(measure("漢字"), 5)).toEqual([0, 1]);
    expect(wrapText(measure(""), 95)).toEqual([0]);
    // Two letters of which the second has an accent of its own, and one face of five code points.
    const text = measure("ae\u0301\u{1f468}\u200d\u{1f469}\u200d\u{1f467}b");
    // Offsets count UTF-16 units. The accented letter takes 1 to 3, and the face takes 3 to 11:
    // three pairs and two joiners. A break at any offset inside would tear a character apart.
    expect([0, 1, 3, 11].map((offset) => text.offsetAfter(offset))).toEqual([1, 3, 11, 12]);
  });

  test("has its tabs at every fourth column, whatever stands before them", () => {
    expect(measure("\t").width).toBe(40);
    expect(measure("ab\tc").xAt(3)).toBe(40);
    // Columns count characters, not widths: the wide one fills a single column though it measures
    // 20, which leaves three columns of 10 for the tab.
    expect(measure("漢\tc").xAt(2)).toBe(20 + 30);
  });

  test("is pointed at by the closer end of a character", () => {
    const text = measure("ab\tc");
    // The tab reaches from 20 to 40, so 29 belongs to its start and 31 to its end. A point exactly
    // in the middle, such as 5, goes to the start, and points outside the text go to its nearest
    // end.
    expect([-5, 5, 6, 14, 29, 31, 500].map((x) => nearestOffset(text, x))).toEqual([0, 0, 1, 1, 2, 3, 4]);
  });

  test("takes time by its length, however long it is, and with odd characters in it", () => {
    const text = "a => 漢 b;".repeat(5000);
    // On a busy machine one look can mislead.
    const ratios = Array.from({ length: 4 }, () => timeToWrap(text.repeat(4)) / timeToWrap(text));
    // Four times the text should take about four times as long, and about sixteen times if the
    // work grew with the square. The limit of 8 lies between the two.
    expect(Math.min(...ratios)).toBeLessThan(8);
  });
});

test("wrapped lines make room for themselves, on the side that needs it more", () => {
  const file = fileOf("a", ["-" + "x".repeat(30), "+y"]);
  const build = (look: Partial<DiffDocumentLook>) =>
    rowsOf(new DiffDocumentBuilder(createLook(look)).build({ files: [file], collapsedFilePaths: none }));
  // 28 points for the numbers and 16 around the code.
  expect(build({ wrapLines: true, viewportWidth: 139 }).map(({ top, height }) => [top, height])).toEqual([
    [0, 4 * 18],
    [4 * 18, 18],
  ]);
  const [, pair] = build({ wrapLines: true, layout: "split", viewportWidth: 2 * 139 });
  // Each side gets 139 points, of which 95 are left for code. The removed line wraps into four,
  // and the row takes that height although the added one needs a single line.
  expect(pair!.height).toBe(4 * 18);
  expect(pair!.cells.map((cell) => cell!.lineStarts.length)).toEqual([4, 1]);
});

const widthOf = (lines: string[], look = {}) =>
  new DiffDocumentBuilder(createLook(look)).build({ files: [fileOf("a", lines)], collapsedFilePaths: none }).files[0]!
    .body!.contentWidth;

test("a body is as wide as its longest line", () => {
  expect(widthOf(["+" + "x".repeat(50)])).toBe(28 + 16 + 500);
  expect(widthOf(["+x"])).toBe(400);
  // Added text stands in the right half, which starts at 200, so the body must reach 200 further
  // than in the unified layout.
  expect(widthOf(["+" + "x".repeat(50)], { layout: "split" })).toBe(200 + 28 + 16 + 500);
  expect(widthOf(["+" + "x".repeat(50)], { wrapLines: true })).toBe(400);
});

test("colours that do not add up to the line are ignored", () => {
  const file = fileOf("a", ["+ab", "+ab"]);
  const [full, short] = file.hunks[0]!.lines;
  // The empty token is dropped, and its neighbours of the same style merge into one run from 0 to
  // 2.
  full!.tokens = ["a", "", "b"].map((text) => ({ text, style: "keyword" }));
  short!.tokens = [{ text: "a", style: "keyword" }];
  const [one, other] = rowsOf(new DiffDocumentBuilder(createLook()).build({ files: [file], collapsedFilePaths: none }));
  expect(one!.cells[0]!.runs).toEqual([{ start: 0, end: 2, style: "keyword" }]);
  expect(other!.cells[0]!.runs).toEqual([{ start: 0, end: 2, style: null }]);
});

// These tests share one builder, which remembers its last document. The first of them must run
// before any other build, or `before` is no longer the document that is given back.
describe("a later document", () => {
  const builder = new DiffDocumentBuilder(createLook({ wrapLines: true }));
  const files = Array.from({ length: 500 }, (_, index) => fileOf(`file ${index}`, ["+漢字", "-b", " c"]));
  const before = builder.build({ files, collapsedFilePaths: none });

  test("is the same when nothing has changed", () => {
    const again = builder.build({ files: [...files], collapsedFilePaths: new Set() });
    expect(again).toBe(before);
  });

  test("keeps the lines of all files but the one that has changed, and measures none of them", () => {
    const cells = rowsOf(before, 400).map((row) => row.cells[0]);
    const next = files.with(3, fileOf("file 3", ["+漢字", "+more"]));
    measured = 0;
    const after = builder.build({ files: next, collapsedFilePaths: none });
    // Only the two lines of the new record may need measuring. It is one line shorter than the old
    // one, so the files below it get new places but keep their bodies.
    expect(measured).toBeLessThan(5);
    expect(after.files.filter(({ body }, index) => body === before.files[index]!.body)).toHaveLength(499);
    expect(after.files.slice(0, 3)).toEqual(before.files.slice(0, 3));
    expect(after.files[2]).toBe(before.files[2]);
    expect(rowsOf(after, 400).map((row) => row.cells[0])).toEqual(cells);
  });

  test("keeps them also while a file is folded, and makes room for a comment", () => {
    builder.build({ files, collapsedFilePaths: new Set(["file 7"]) });
    const unfolded = builder.build({ files, collapsedFilePaths: none });
    expect(unfolded.files[7]!.body).toBe(before.files[7]!.body);
    const target = rowsOf(unfolded, 7)[1]!.cells[0]!.source.reviewTarget!;
    const reviewActions = { commentsByTarget: new Map(), editor: { target, commentId: null, body: "" } };
    const commented = builder.build({ files, collapsedFilePaths: none, reviewActions });
    // The editor adds 148 to the row it belongs to, and the row after it moves down by as much.
    expect(rowsOf(commented, 7).map(({ top, height }) => [top, height])).toEqual([
      [0, 18],
      [18, 18 + 148],
      [18 + 18 + 148, 18],
    ]);
    // The comment gives the file a new body, but that body takes over the cells of the one before,
    // along with what was measured of them.
    expect(rowsOf(commented, 7)[0]!.cells[0]).toBe(rowsOf(unfolded, 7)[0]!.cells[0]);
    expect(commented.files[8]!.body).toBe(unfolded.files[8]!.body);
  });

  test("and for comments whose lines are gone, also where a file has none left", () => {
    const renamed = [fileOf("a", []), fileOf("b", [" x"])];
    const comment = { id: "1", side: "new", lineNumber: 1, body: "", createdAt: "", updatedAt: "" } as const;
    const commentsByTarget = new Map(
      ["", "a", "b"].map((filePath) => [toHeadTarget(filePath).key, [{ ...comment, filePath }]]),
    );
    // The height of a thread with one comment, 112 in all.
    const room = 96 + 16;
    const model = builder.build({
      files: renamed,
      collapsedFilePaths: none,
      reviewActions: { commentsByTarget, editor: null },
    });
    // One thread stands above the first file, and each file has one of its own. File "a" has no
    // lines, yet its body is 112 + 1 high; "b" then starts at 112 + 30 + 113 = 255.
    expect(model.files.map(({ top, bodyTop, bottom }) => [top, bottom - bodyTop])).toEqual([
      [room, room + 1],
      [room + 30 + room + 1, room + 18 + 1],
    ]);
    expect(rowsOf(model, 1)[0]!.top).toBe(room);
  });
});

describe("what is in view stays there", () => {
  const builder = new DiffDocumentBuilder(createLook());
  const files = ["a", "b", "c"].map((path) => fileOf(path, lineNames(50)));
  const build = (next: CheckoutDiffFile[], folded: string[] = []) =>
    builder.build({ files: next, collapsedFilePaths: new Set(folded) });
  const before = build(files);
  const fileHeight = 30 + 50 * 18 + 1;
  // Five points into the row with index 10 of "b": 931 + 30 + 180 + 5 = 1146.
  const inB = fileHeight + 30 + 10 * 18 + 5;

  // Each case gives the files afterwards, the folded paths, the scroll position before and the one
  // expected. When "b" goes or is folded, the view falls back to 931, where "b" began. When "c" is
  // folded, its header is 120 below the top edge and nothing above it changes, so the view stays
  // put.
  test.each<[string, CheckoutDiffFile[], string[], number, number]>([
    ["a file above grows", [fileOf("a", lineNames(60)), files[1]!, files[2]!], [], inB, inB + 180],
    [
      "the file in view grows above",
      [files[0]!, fileOf("b", ["+x", "+y", ...lineNames(50)]), files[2]!],
      [],
      inB,
      inB + 36,
    ],
    ["the file in view goes", [files[0]!, files[2]!], [], inB, fileHeight],
    ["the file in view is folded", files, ["b"], inB, fileHeight],
    ["a file in view is folded by its header", files, ["c"], 2 * fileHeight - 120, 2 * fileHeight - 120],
    ["a file above is folded", files, ["a"], inB, inB - fileHeight + 30],
    ["two files are folded", files, ["a", "c"], inB, inB - fileHeight + 30],
    ["all files are folded", files, ["a", "b", "c"], 2 * fileHeight, 60],
  ])("when %s", (_, next, folded, scrollTop, expected) => {
    expect(resolveRelayoutScrollTop(before, build(next, folded), scrollTop)).toBe(expected);
  });

  test("when an agent rewrites the very line", () => {
    const added = lineNames(50, "+line ");
    const top = 30 + 10 * 18 + 5;
    const rewritten = fileOf("a", added.with(10, "+other"));
    // The line in view has no equal in the new document, but its place must still be found.
    expect(resolveRelayoutScrollTop(build([fileOf("a", added)]), build([rewritten]), top)).toBe(top);
  });

  test("when old and new come to stand side by side", () => {
    const rewritten = [fileOf("a", ["@@", "-a", "+b", ...lineNames(50)])];
    const [unified, split] = (["unified", "split"] as const).map((layout) =>
      new DiffDocumentBuilder(createLook({ layout })).build({ files: rewritten, collapsedFilePaths: none }),
    );
    // The file's header lies over the line that was rewritten: the next one is the first in sight.
    expect(resolveRelayoutScrollTop(unified!, split!, 3 * 18)).toBe(2 * 18);
    expect(resolveRelayoutScrollTop(split!, unified!, 2 * 18)).toBe(3 * 18);
  });

  test("when its lines wrap, and when a comment opens above", () => {
    const long = [fileOf("a", [" " + "x".repeat(100), " y"])];
    const lay = (look: Partial<DiffDocumentLook>, reviewActions?: Pick<ReviewActions, "commentsByTarget" | "editor">) =>
      new DiffDocumentBuilder(createLook(look)).build({ files: long, collapsedFilePaths: none, reviewActions });
    const plain = lay({});
    // Of the 400 points, 356 are left for code, or 35 letters a line. The 100 letters take three
    // lines, and the row below starts at 30 + 54 instead of 30 + 18.
    expect(resolveRelayoutScrollTop(plain, lay({ wrapLines: true }), 30 + 18 + 3)).toBe(30 + 3 * 18 + 3);
    const target = rowsOf(plain)[0]!.cells[0]!.source.reviewTarget!;
    const commented = lay({}, { commentsByTarget: new Map(), editor: { target, commentId: null, body: "" } });
    expect(resolveRelayoutScrollTop(plain, commented, 30 + 18 + 3)).toBe(30 + 18 + 148 + 3);
  });
});

/**
 * `y` counts from the top of the document, so the rows of the first file start at 30.
 */
const hit = (model: DiffDocumentModel, x: number, y: number, horizontalOffset = 0) =>
  hitTestDiffDocument(model, { x, y, horizontalOffset });
const select = (model: DiffDocumentModel, from: DiffHit | null, to: DiffHit | null) =>
  selectedSourceText(model, { anchor: from!.position, focus: to!.position });

describe("selecting", () => {
  const file = fileOf("a", ["@@ head", "-\told one", "+new one", " both"]);
  const build = (look: Partial<DiffDocumentLook>) =>
    new DiffDocumentBuilder(createLook(look)).build({ files: [file], collapsedFilePaths: none });
  test("finds the line and the character under a point", () => {
    const model = build({});
    expect(hit(model, 100, 10)).toBeNull();
    expect(hit(model, 100, 30 + 4 * 18)).toBeNull();
    expect(hit(model, 3, 30 + 18)).toMatchObject({ isInGutter: true, position: { rowIndex: 1, offset: 0 } });
    // Code starts at x = 36, after the 28 for the numbers and half of the 16 around it. Twelve
    // points further is nearest to offset 1; scrolled sideways by 40, the same point is at 52,
    // nearest to offset 5.
    expect(hit(model, 36 + 12, 30 + 2 * 18)).toMatchObject({ target: { side: "new" }, position: { offset: 1 } });
    expect(hit(model, 36 + 12, 30 + 2 * 18, 40)!.position.offset).toBe(5);
    expect(hit(build({ layout: "split" }), 200, 30 + 18)!.target!.side).toBe("new");
  });

  test("copies what stands in the file, from one side where there are two", () => {
    const unified = build({});
    const [old, both] = [hit(unified, 0, 30 + 18), hit(unified, 36 + 21, 30 + 3 * 18)];
    // Anchor and focus are given in reverse, and the text still comes out in the order of the
    // file.
    expect(select(unified, both, old)).toBe("\told one\nnew one\nbo");
    const split = build({ layout: "split" });
    expect(select(split, hit(split, 0, 30 + 18), hit(split, 199, 30 + 2 * 18))).toBe("\told one\nboth");
    // Without a position, selecting all takes the new side; a position on the old side, as in the
    // next check, takes that one. The heading row is not copied.
    expect(selectedSourceText(split, selectAllSource(split)!)).toBe("new one\nboth");
    expect(selectedSourceText(split, selectAllSource(split, hit(split, 9, 30 + 18)!.position)!)).toContain("old");
    expect(selectedSourceText(unified, selectWord(hit(unified, 36 + 51, 30 + 2 * 18)!))).toBe("one");
  });
});
