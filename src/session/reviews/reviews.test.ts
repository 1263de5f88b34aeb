/*
 * Checks how review comments are keyed to a comparison, stored, found again in a changed diff,
 * handed to an agent, and kept while they are still being typed. The diffs are built from short
 * strings, and buildNumberedDiffHunks gives their rows the line numbers that comments refer to. A
 * line is recorded against one diff with toCommentedLine and looked up in another with
 * findCommentedLine. Tests that need storage make their own memory store; within a test, a second
 * instance on the same store plays the part of a reload or another tab.
 */
import { expect, test } from "vitest";
import type { ListableKeyValueStore } from "../../base/key-value-store.ts";
import { createMemoryStore } from "../../../tests/fakes/memory-store.ts";
import type { CheckoutDiffFile, DiffLine } from "../../protocol/checkout-records.ts";
import { buildNumberedDiffHunks } from "../../protocol/numbered-diff-rows.ts";
import { buildReviewAttachmentSnapshot } from "./build-review-attachment.ts";
import { findCommentedLine, fromOtherComparison, toCommentedLine } from "./find-commented-line.ts";
import type { CommentedLine } from "./review-comment.ts";
import { buildReviewDraftKey, canFollowComparison } from "./review-draft-key.ts";
import { createReviewDraftStore, selectReviewComments } from "./review-draft-store.ts";
import { UnsavedComments } from "./unsaved-comments.ts";

const place = { serverId: "s", cwd: "/repo", mode: "base", ignoreWhitespace: false } as const;

// The workspace id goes into the key when there is one; a blank one gives way to the directory,
// without its outer spaces and trailing slashes. Values are percent-encoded, so a slash or colon
// in them can't be taken for a part of the key.
test.each([
  [
    { ...place, serverId: "srv-1", workspaceId: "ws/1", baseRef: " origin/main ", ignoreWhitespace: true },
    "review:server=srv-1:workspace=ws%2F1:mode=base:base=origin%2Fmain:ignoreWhitespace=true",
  ],
  [
    { ...place, workspaceId: " ", cwd: " /home/app// ", mode: "uncommitted" as const, baseRef: " " },
    "review:server=s:cwd=%2Fhome%2Fapp:mode=uncommitted:base=:ignoreWhitespace=false",
  ],
])("%j has comments of its own", (compared, key) => expect(buildReviewDraftKey(compared)).toBe(key));

test("only what changed by itself takes comments along", () => {
  const key = buildReviewDraftKey(place);
  // The changed place is where the comments come from, and the plain one is the comparison now
  // shown.
  const follows = (changed: Partial<Parameters<typeof buildReviewDraftKey>[0]>, isChosen = false) =>
    canFollowComparison(buildReviewDraftKey({ ...place, ...changed }), key, isChosen);
  expect([follows({ mode: "uncommitted" }), follows({ baseRef: "main" }, true)]).toEqual([true, true]);
  // In turn: the same comparison, a mode that the person picked, another whitespace setting, and
  // another directory. None of these may pull comments over.
  expect([
    follows({}),
    follows({ mode: "uncommitted" }, true),
    follows({ ignoreWhitespace: true }),
    follows({ cwd: "/other" }),
  ]).toEqual([false, false, false, false]);
});

const types = { "-": "remove", "+": "add", " ": "context", "@": "header" } as const;
/**
 * The first character gives the type and the rest is the content: "+two" becomes an added line
 * "two", and "@@@ one" a header "@@ one".
 */
const toLine = (line: string): DiffLine => ({ type: types[line[0] as keyof typeof types], content: line.slice(1) });
const file: CheckoutDiffFile = {
  path: "a.ts",
  isNew: false,
  isDeleted: false,
  additions: 1,
  deletions: 1,
  hunks: [
    {
      oldStart: 1,
      oldCount: 5,
      newStart: 1,
      newCount: 5,
      lines: ["@@@ one", " 1", "-2", "+two", " 3", " 4", " 5"].map(toLine),
    },
    { oldStart: 20, oldCount: 1, newStart: 20, newCount: 2, lines: ["+}", " 20"].map(toLine) },
  ],
};

test("an agent gets each comment with its line as it stands now, and the lines around it", () => {
  const { getState } = createReviewDraftStore(createMemoryStore());
  const add = (line: Partial<CommentedLine>, body: string) =>
    getState().addComment({ key: "k", comment: { filePath: "a.ts", side: "new", lineNumber: 1, ...line, body } });
  add({ lineText: "1" }, "first");
  add({ side: "old", lineNumber: 20, lineText: "20" }, "old side");
  add({ lineNumber: 9, lineText: "two" }, "moved up");
  // These three match nothing: a file that is not in the diff, a number that no hunk covers, and a
  // text that no line has.
  for (const line of [{ filePath: "b.ts" }, { lineNumber: 9 }, { lineText: "gone" }]) add(line, "waits");

  const comments = selectReviewComments(getState(), "k");
  const review = buildReviewAttachmentSnapshot({
    ...place,
    reviewDraftKey: "k",
    baseRef: " ",
    comments,
    diffFiles: [file],
  })!;
  // Only the comments that were sent are in drafts, so the three that wait can be told apart from
  // them. A blank base ref comes out as null.
  expect([review.commentCount, review.drafts, review.attachment.baseRef]).toEqual([3, comments.slice(0, 3), null]);
  const told = review.attachment.comments.map(({ lineNumber, body, context: { hunkHeader, targetLine, lines } }) =>
    [body, lineNumber, hunkHeader, targetLine.content, lines.map(({ content }) => content).join()].join(" | "),
  );
  expect(told).toEqual([
    "first | 1 | @@ one | 1 | 1,2,two,3",
    "old side | 20 | @@ | 20 | },20",
    "moved up | 2 | @@ one | two | 1,2,two,3,4,5",
  ]);
  expect(buildReviewAttachmentSnapshot({ ...place, reviewDraftKey: "k", comments, diffFiles: [] })).toBeNull();
});

test("what is malformed on the device costs itself only, and old records are read", async () => {
  const time = "2026-01-01T00:00:00.000Z";
  const comment = { id: "1", filePath: "a", side: "new", lineNumber: 1, body: "Hi", createdAt: time, updatedAt: time };
  // Only the first record is valid: line numbers start at 1, an unknown field spoils its comment,
  // and a draft that is not a list is dropped without harm to the others.
  const drafts = { k: [comment, { ...comment, id: "2", lineNumber: 0 }, { ...comment, id: "3", more: 1 }], broken: 1 };
  const storage = createMemoryStore({
    "@ruvak:review-draft-store": JSON.stringify({ state: { drafts, activeModesByScope: {} }, version: 1 }),
  });
  const { getState, kept } = createReviewDraftStore(storage);
  await kept.ready;
  expect(selectReviewComments(getState(), "k")).toEqual([comment]);
  getState().updateComment({ id: "1", updates: { body: "Ho" } });
  await kept.flush();
  // The next write stores the new version, without the dropped records and the old
  // activeModesByScope.
  expect(JSON.parse(storage.entries.get("@ruvak:review-draft-store")!)).toEqual({
    state: { drafts: { k: [{ ...comment, body: "Ho", updatedAt: expect.any(String) }] } },
    version: 2,
  });
});

const writeFunction = (name: string) => [`function ${name}() {`, "  return null;", "}"];
const [first, second] = [writeFunction("readTheFirstRow"), writeFunction("readTheSecondRow")] as const;
const toNewFile = (lines: readonly string[], path = "a.ts"): CheckoutDiffFile => {
  const hunk = { oldStart: 0, oldCount: 0, newStart: 1, newCount: lines.length };
  const added = lines.map((content) => ({ type: "add" as const, content }));
  return { ...file, path, isNew: true, hunks: [{ ...hunk, lines: added }] };
};
const end = "export { readTheFirstRow };";
const before = [toNewFile([...first, ...second, end])];
const onSecondReturn = toCommentedLine(before, buildNumberedDiffHunks(before[0]!)[0]!.lines[4]!.newCell!);

test.each([
  ["writes above", toNewFile([...writeFunction("readTheHeader"), ...first, ...second, end]), 8],
  ["writes beside it", toNewFile([...first, second[0]!, "  log();", ...second.slice(1), end]), 6],
  ["removes the other", toNewFile([...second, end]), 2],
  ["renames the file, which is as new as that", toNewFile([...first, ...second, end], "b.ts"), 5],
  ["renames the file", { ...toNewFile([...first, ...second, end], "b.ts"), oldPath: "a.ts" }, 5],
  ["rewrites it", toNewFile([...first, second[0]!, "  return 1;", "}", end]), undefined],
  ["removes it with all around it", toNewFile([...first, end]), undefined],
])("a comment is on its own line of two that say the same when an agent %s", (_, now, lineNumber) => {
  expect(findCommentedLine([now], onSecondReturn)?.cell.lineNumber).toBe(lineNumber);
});

/** The last line but one is the commented one. */
function toHunk(lines: readonly string[]) {
  const size = { oldStart: 9, oldCount: lines.length, newStart: 9, newCount: lines.length };
  const files = [{ ...file, hunks: [{ ...size, lines: lines.map(toLine) }] }];
  return { files, cell: buildNumberedDiffHunks(files[0]!)[0]!.lines.at(-2)!.newCell! };
}

// Each case leaves one clue to decide. In the first the neighbours have swapped sides; in the
// second two braces are alike and only the call above tells which; in the last both diffs are
// equal.
test.each([
  [
    "its own text",
    ["+callTheKitchen();", "+sendTheReceipt();", "+}"],
    ["+}", "+sendTheReceipt();", "+callTheKitchen();"],
  ],
  ["what is above it", ["+callTheKitchen();", "+}", "+sendTheReceipt();"], ["+callTheKitchen();", "+}", "+}"]],
  [
    "what is on both sides",
    ["+callTheKitchen();", "+{", "+}", "+sendTheReceipt();"],
    ["+callTheKitchen();", "+}", "+sendTheReceipt();"],
  ],
  ["its place, also after a commit", ["   }", " }", "+"], ["   }", " }", "+"]],
])("a commented line is known by %s", (_, linesBefore, linesNow) => {
  const [then, now] = [toHunk(linesBefore), toHunk(linesNow)];
  // StrayComments puts a line through the same step before it looks for it in a newly shown diff.
  const commented = fromOtherComparison(toCommentedLine(then.files, then.cell));
  expect(findCommentedLine(now.files, commented)?.cell).toEqual(now.cell);
});

test("a comment does not pass to a line that is written after the same pattern where its own was", () => {
  const onSecondEnd = toCommentedLine(before, buildNumberedDiffHunks(before[0]!)[0]!.lines[5]!.newCell!);
  const now = toNewFile([...first, ...second.slice(0, 2), ...writeFunction("readTheThirdRow"), end]);
  expect(findCommentedLine([now], onSecondEnd)).toBeNull();
});

test("a comment whose line is gone goes to an agent only when the person wants that", () => {
  const { getState } = createReviewDraftStore(createMemoryStore());
  const { id } = getState().addComment({ key: "k", comment: { ...onSecondReturn, body: "Why null?" } });
  // Reads the store at each call, so the second build sees the changed wish. The diff still has a
  // "return null;", but that of the first function.
  const build = () =>
    buildReviewAttachmentSnapshot({
      ...place,
      reviewDraftKey: "k",
      comments: selectReviewComments(getState(), "k"),
      diffFiles: [toNewFile(first)],
    });
  expect(build()).toBeNull();
  getState().setWantedOutdated({ id, isWanted: true });
  // The target line comes from what was recorded with the comment, since the diff no longer has
  // it.
  expect(build()).toMatchObject({
    commentCount: 1,
    drafts: [{ id }],
    attachment: { comments: [{ body: "Why null?", context: { targetLine: { content: "  return null;" } } }] },
  });
});

async function openUnsaved(storage: ListableKeyValueStore): Promise<UnsavedComments> {
  const unsaved = new UnsavedComments(storage);
  await unsaved.takeUp("k");
  return unsaved;
}

test("what is being written outlives a reload, and another tab that looks at it", async () => {
  const storage = createMemoryStore();
  const open = () => openUnsaved(storage);
  // Opens a new instance each time, so it sees what reached the storage and not what a tab holds
  // in memory.
  const read = async () => (await open()).list("k").map(({ text, line }) => [text, line.lineNumber]);
  const tab = await open();
  const written = tab.begin("k", onSecondReturn);
  written.setText("In the mid");
  // Writes at once instead of waiting for the 200 ms timer that setText started.
  await tab.flush();
  const other = await open();
  const [seen] = other.list("k");
  written.setText("In the middle");
  await tab.flush();
  // The other tab gives up its own copy, which it took up as "In the mid", while the first tab has
  // gone on writing.
  other.forget((each) => each === seen);
  await other.flush();
  // Nothing was typed since the last flush, but flush also writes changed comments again that may
  // have been removed from the storage by another tab.
  await tab.flush();
  expect(await read()).toEqual([["In the middle", 5]]);
  tab.forget((each) => each === written);
  await tab.flush();
  expect(await read()).toEqual([]);
});

test("what goes on in two tabs at once is closed in neither", async () => {
  const storage = createMemoryStore();
  const begun = await openUnsaved(storage);
  begun.begin("k", onSecondReturn).setText("Begun");
  await begun.flush();
  // Both take up the same stored record, so each holds its own object for one comment.
  const [one, other] = [await openUnsaved(storage), await openUnsaved(storage)];
  const [here, there] = [one.list("k")[0]!, other.list("k")[0]!];
  here.setText("Here");
  there.setText("There");
  await one.flush();
  await other.flush();
  expect([here.text, there.text]).toEqual(["Here", "There"]);
  const left = (await openUnsaved(storage)).list("k").map(({ text }) => text);
  // Sorted, because the order in which the two records are taken up is not what is tested.
  expect(left.toSorted()).toEqual(["Here", "There"]);
});
