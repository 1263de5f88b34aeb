import { expect, test } from "vitest";
import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import type { CheckoutDiff } from "@/replica/server-data/share-diff";
import type { WorkingDiffComparison } from "@/replica/checkout/working-diff-comparison";
import { buildReviewDraftKey } from "@/session/reviews/review-draft-key";
import { DiffDocumentBuilder } from "../../model/build-diff-document";
import { createDiffTextMeasurer } from "../../model/text-measurer";
import { createDiffReader, followShownDiff, type DiffReader } from "./diff-reader";
import { resolveShownDiff } from "./shown-diff";

const toFile = (path: string): CheckoutDiffFile => ({
  path,
  isNew: true,
  isDeleted: false,
  additions: 99,
  deletions: 0,
  hunks: [
    {
      oldStart: 0,
      oldCount: 0,
      newStart: 1,
      newCount: 99,
      lines: Array.from({ length: 99 }, (_, index) => ({ type: "add", content: `${path} ${index}` })),
    },
  ],
});
const files = Object.fromEntries(["a", "b", "c"].map((path) => [path, toFile(path)]));
const toDiff = (paths: string): CheckoutDiff => ({
  cwd: "/w",
  error: null,
  files: Array.from(paths, (path) => files[path]!),
});
const lineOf = (path: string) => ({ filePath: path, side: "new", lineNumber: 5, lineText: `${path} 4` }) as const;
const toComparison = (mode: WorkingDiffComparison) => {
  const compared = { mode, baseRef: "main", ignoreWhitespace: false };
  return { ...compared, reviewDraftKey: buildReviewDraftKey({ serverId: "s", cwd: "/w", ...compared }) };
};

type News = Parameters<typeof resolveShownDiff>[1];
/** What a reader has after some news of a checkout whose files are committed or not. */
function hear(
  reader: DiffReader,
  mode: WorkingDiffComparison,
  diffs: Partial<Record<WorkingDiffComparison, CheckoutDiff>>,
  news: Partial<News> = {},
) {
  const all = {
    diff: diffs[reader.shown.comparison.mode],
    wanted: toComparison(mode),
    wantedDiff: diffs[mode],
    isChosen: false,
    isInDoubt: false,
    askedPath: undefined,
    writtenLines: [],
    commentedLines: [],
    ...news,
  };
  const doings = { isChosen: all.isChosen, isWriting: all.writtenLines.length > 0 };
  return followShownDiff(reader, resolveShownDiff(reader.shown, all), doings);
}
const begin = (mode: WorkingDiffComparison) => createDiffReader({ comparison: toComparison(mode), diff: undefined });
const read = ({ shown: { comparison, diff } }: DiffReader) =>
  `${comparison.mode} ${diff ? diff.files.map(({ path }) => path).join("") : "?"}`;

const [ab, none, abc, c] = [toDiff("ab"), toDiff(""), toDiff("abc"), toDiff("c")];
const uncommitted = hear(begin("uncommitted"), "uncommitted", { uncommitted: ab });
const committed = hear(begin("base"), "base", { base: ab });
const former = { ...abc, isFormer: true as const };
/** The host sends the files up to where it stopped. */
const tooLarge = { ...abc, diffTooLarge: true };

test.each<[string, DiffReader, WorkingDiffComparison, Parameters<typeof hear>[2], Partial<News>, string]>([
  ["the commit's diff is loading", uncommitted, "base", { uncommitted: none }, {}, "uncommitted ab"],
  ["what is known of it is old", uncommitted, "base", { uncommitted: none, base: former }, {}, "uncommitted ab"],
  ["it has come", uncommitted, "base", { uncommitted: none, base: abc }, {}, "base abc"],
  [
    "the commit itself is not known yet",
    uncommitted,
    "uncommitted",
    { uncommitted: none },
    { isInDoubt: true },
    "uncommitted ab",
  ],
  ["everything was discarded", uncommitted, "uncommitted", { uncommitted: none }, {}, "uncommitted "],
  ["the person chooses", uncommitted, "base", { uncommitted: ab }, { isChosen: true }, "base ?"],
  ["another file is written", committed, "uncommitted", { uncommitted: c, base: ab }, {}, "uncommitted c"],
  [
    "a comment is being written",
    committed,
    "uncommitted",
    { uncommitted: c, base: ab },
    { writtenLines: [lineOf("a")] },
    "base ab",
  ],
  [
    "its line is there too",
    committed,
    "uncommitted",
    { uncommitted: abc, base: ab },
    { writtenLines: [lineOf("a")] },
    "uncommitted abc",
  ],
  [
    "a comment is there",
    committed,
    "uncommitted",
    { uncommitted: c, base: abc },
    { commentedLines: [lineOf("a")] },
    "base abc",
  ],
  [
    "its line has gone anyway",
    committed,
    "uncommitted",
    { uncommitted: c, base: toDiff("b") },
    { commentedLines: [lineOf("a")] },
    "uncommitted c",
  ],
  [
    "the person asks for the file",
    committed,
    "uncommitted",
    { uncommitted: c, base: ab },
    { writtenLines: [lineOf("a")], askedPath: "c" },
    "uncommitted c",
  ],
  [
    "nothing is left but a comment being written",
    uncommitted,
    "base",
    { uncommitted: none, base: none },
    { writtenLines: [lineOf("a")] },
    "uncommitted ab",
  ],
  ["the diff gets too large to show", uncommitted, "uncommitted", { uncommitted: tooLarge }, {}, "uncommitted abc"],
  [
    "it does so while a comment is being written",
    uncommitted,
    "uncommitted",
    { uncommitted: tooLarge },
    { writtenLines: [lineOf("a")] },
    "uncommitted ab",
  ],
  [
    "the next one is too large for that comment",
    committed,
    "uncommitted",
    { uncommitted: tooLarge, base: ab },
    { writtenLines: [lineOf("a")] },
    "base ab",
  ],
])("when %s", (_, shown, wanted, diffs, news, expected) => {
  const next = hear(shown, wanted, diffs, news);
  expect(read(next)).toBe(expected);
  const again = { ...news, isChosen: false };
  expect(hear(next, wanted, diffs, again)).toBe(next);
});

const builder = new DiffDocumentBuilder({
  layout: "unified",
  wrapLines: false,
  viewportWidth: 400,
  typography: { family: "monospace", size: 12, lineHeight: 18 },
  measurer: createDiffTextMeasurer((text) => 10 * text.length),
  labels: { binary: "", tooLarge: "" },
});
const fileHeight = 30 + 99 * 18 + 1;

/** Shows it as a view does that is 500 high, and gives back where that stands. */
function look({ shown: { comparison, diff }, places }: DiffReader, folded: string[] = []): number {
  const place = places[comparison.mode];
  const model = builder.build({ files: diff!.files, collapsedFilePaths: new Set(folded) });
  const top = place.show(model, { scrollTop: 0, height: 500 }, undefined);
  const reached = Math.min(top, Math.max(0, model.height - 500));
  place.arriveAt(reached);
  place.scrollTo(reached);
  return reached;
}

test("the same in a new record, as each drawing may bring it, is no news", () => {
  const reader = begin("base");
  expect(followShownDiff(reader, { ...reader.shown }, { isChosen: false, isWriting: false })).toBe(reader);
});

test("a reader goes along with a commit, and is back where they were after a diff without their file", () => {
  look(uncommitted);
  uncommitted.places.uncommitted.scrollTo(fileHeight + 700);
  const afterCommit = hear(uncommitted, "base", { uncommitted: none, base: ab });
  expect(look(afterCommit)).toBe(fileHeight + 700);
  afterCommit.places.base.scrollTo(fileHeight + 900);
  const written = hear(afterCommit, "uncommitted", { uncommitted: c, base: ab });
  expect(look(written)).toBe(0);
  expect(look(hear(written, "base", { uncommitted: none, base: ab }))).toBe(fileHeight + 900);
});

test("a reader whose document is too short for a while belongs where they were", () => {
  const shown = hear(begin("base"), "base", { base: abc });
  look(shown);
  shown.places.base.scrollTo(2 * fileHeight + 300);
  expect(look(shown, ["a", "b", "c"])).toBe(0);
  expect(look(shown)).toBe(2 * fileHeight);
});
