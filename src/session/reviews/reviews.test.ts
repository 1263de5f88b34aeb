import { expect, test } from "vitest";
import { createMemoryStore } from "../../../tests/fakes/memory-store.ts";
import type { CheckoutDiffFile, DiffLine } from "../../protocol/checkout-records.ts";
import { buildReviewAttachmentSnapshot } from "./build-review-attachment.ts";
import type { CommentedLine } from "./review-comment.ts";
import { buildReviewDraftKey, canFollowComparison } from "./review-draft-key.ts";
import { createReviewDraftStore, selectReviewComments } from "./review-draft-store.ts";

const place = { serverId: "s", cwd: "/repo", mode: "base", ignoreWhitespace: false } as const;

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
  const follows = (changed: Partial<Parameters<typeof buildReviewDraftKey>[0]>, isChosen = false) =>
    canFollowComparison(buildReviewDraftKey({ ...place, ...changed }), key, isChosen);
  expect([follows({ mode: "uncommitted" }), follows({ baseRef: "main" }, true)]).toEqual([true, true]);
  expect([
    follows({}),
    follows({ mode: "uncommitted" }, true),
    follows({ ignoreWhitespace: true }),
    follows({ cwd: "/other" }),
  ]).toEqual([false, false, false, false]);
});

const types = { "-": "remove", "+": "add", " ": "context", "@": "header" } as const;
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
  for (const line of [{ filePath: "b.ts" }, { lineNumber: 9 }, { lineText: "gone" }]) add(line, "waits");

  const comments = selectReviewComments(getState(), "k");
  const review = buildReviewAttachmentSnapshot({
    ...place,
    reviewDraftKey: "k",
    baseRef: " ",
    comments,
    diffFiles: [file],
  })!;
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
  const drafts = { k: [comment, { ...comment, id: "2", lineNumber: 0 }, { ...comment, id: "3", more: 1 }], broken: 1 };
  const storage = createMemoryStore({
    "@ruvak:review-draft-store": JSON.stringify({ state: { drafts, activeModesByScope: {} }, version: 1 }),
  });
  const { getState, kept } = createReviewDraftStore(storage);
  await kept.ready;
  expect(selectReviewComments(getState(), "k")).toEqual([comment]);
  getState().updateComment({ id: "1", updates: { body: "Ho" } });
  await kept.flush();
  expect(JSON.parse(storage.entries.get("@ruvak:review-draft-store")!)).toEqual({
    state: { drafts: { k: [{ ...comment, body: "Ho", updatedAt: expect.any(String) }] } },
    version: 2,
  });
});
