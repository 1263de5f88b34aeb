import { deepEqual } from "node:assert/strict";
import { expect, onTestFinished, test, vi } from "vitest";
import type { CheckoutDiffFile, DiffLine } from "../../protocol/checkout-records.ts";
import { createDice } from "../../../tests/fakes/dice.ts";
import { createMemoryStore } from "../../../tests/fakes/memory-store.ts";
import { buildReviewAttachmentSnapshot, type ReviewWorkspaceAttachment } from "./build-review-attachment.ts";
import { toCommentedLine } from "./find-commented-line.ts";
import { buildNumberedDiffHunks } from "../../protocol/numbered-diff-rows.ts";
import { buildReviewDraftKey } from "./review-draft-key.ts";
import { createReviewDraftStore, selectReviewComments, type KeptReviewDraftStore } from "./review-draft-store.ts";
import { StrayComments } from "./stray-comments.ts";

const PLAYS = Number(process.env["REVIEW_PLAYS"] ?? 200);
const FIRST_SEED = Number(process.env["REVIEW_SEED"] ?? 1);
const STEPS = 60;
const path = "src/a.ts";

/** As git would tell it, with one line around each change. Lines of a file never repeat here. */
function diff(before: readonly string[], after: readonly string[]): CheckoutDiffFile[] {
  const rows: { line: DiffLine; old: number; new: number }[] = [];
  let [old, now] = [0, 0];
  while (old < before.length || now < after.length) {
    const place = { old: old + 1, new: now + 1 };
    if (old < before.length && !after.includes(before[old]!))
      rows.push({ line: { type: "remove", content: before[old++]! }, ...place });
    else if (now < after.length && !before.includes(after[now]!))
      rows.push({ line: { type: "add", content: after[now++]! }, ...place });
    else {
      rows.push({ line: { type: "context", content: after[now++]! }, ...place });
      old += 1;
    }
  }
  const isShown = (_: unknown, index: number) =>
    rows.slice(Math.max(0, index - 1), index + 2).some(({ line }) => line.type !== "context");
  const hunks: CheckoutDiffFile["hunks"] = [];
  for (const [index, row] of rows.entries()) {
    if (!isShown(row, index)) continue;
    if (index === 0 || !isShown(row, index - 1))
      hunks.push({ oldStart: row.old, oldCount: 0, newStart: row.new, newCount: 0, lines: [] });
    hunks.at(-1)!.lines.push(row.line);
  }
  return hunks.length > 0 ? [{ path, isNew: false, isDeleted: false, additions: 0, deletions: 0, hunks }] : [];
}

interface Tab {
  store: KeptReviewDraftStore;
  strays: StrayComments;
}

interface Message {
  review: ReviewWorkspaceAttachment;
  isQueued: boolean;
}

/** Two tabs with a review, and an agent at work on the same file. */
class Play {
  readonly #dice: ReturnType<typeof createDice>;
  readonly #storage = createMemoryStore();
  readonly steps: string[] = [];
  #tabs: Tab[] = [];
  /** Of the branch that the work goes into, of the last commit, and as they lie in the folder. */
  #base = Array.from({ length: 12 }, (_, index) => `line ${index}`);
  #head = [...this.#base, "committed"];
  #files = [...this.#head, "written"];
  #lines = 0;
  /** On the device, until it is known what became of them. */
  #messages: Message[] = [];
  /** What each comment says, and of which line, until it is deleted. */
  readonly #written = new Map<string, { body: string; text: string }>();
  readonly #delivered: string[] = [];

  constructor(seed: number) {
    this.#dice = createDice(seed);
  }

  async run(): Promise<void> {
    this.#tabs = [this.#openTab(), this.#openTab()];
    for (let step = 0; step < STEPS; step += 1) {
      vi.setSystemTime(step * 1000); // People take their time.
      await this.#step();
      this.#compare();
    }
  }

  #openTab(): Tab {
    const store = createReviewDraftStore(this.#storage);
    return { store, strays: new StrayComments(store) };
  }

  /** What a changes view shows. */
  #look() {
    const isDirty = this.#files.join() !== this.#head.join();
    const mode = isDirty ? ("uncommitted" as const) : ("base" as const);
    const place = { serverId: "s", workspaceId: "w", cwd: "/w" };
    const reviewDraftKey = buildReviewDraftKey({ ...place, mode, baseRef: "main", ignoreWhitespace: false });
    return { mode, reviewDraftKey, diffFiles: diff(isDirty ? this.#head : this.#base, this.#files) };
  }

  /** The tabs have heard of each other, and of the agent's work. */
  async #catchUp(): Promise<void> {
    for (const _ of [1, 2])
      for (const { store, strays } of this.#tabs) {
        await store.kept.flush();
        await store.kept.takeOver();
        strays.follow({ ...this.#look(), isComparisonChosen: false });
        await store.kept.flush();
      }
  }

  async #step(): Promise<void> {
    const dice = this.#dice;
    const index = dice.roll(2);
    const tab = this.#tabs[index]!;
    const act = dice.pick([
      "comment",
      "comment",
      "change",
      "delete",
      "send",
      "queue",
      "arrive",
      "fail",
      "reload",
      "agent adds",
      "agent adds",
      "agent removes",
      "agent commits",
    ] as const);
    this.steps.push(`${act} (${index})`);
    const { comments, addComment, updateComment, deleteComment, takeComments, returnComments } = tab.store.getState();
    const { reviewDraftKey, diffFiles, mode } = this.#look();
    const known = Object.keys(comments);
    if (act === "comment") {
      const cells = diffFiles
        .flatMap(buildNumberedDiffHunks)
        .flatMap(({ lines }) => lines.flatMap(({ unifiedCell }) => unifiedCell ?? []));
      if (cells.length === 0) return;
      const cell = dice.pick(cells);
      const body = `about ${cell.content}`;
      const { id } = addComment({ key: reviewDraftKey, comment: { ...toCommentedLine(cell), body } });
      this.#written.set(id, { body, text: cell.content });
      // Often the other tab acts before it has heard of this one.
      await tab.store.kept.flush();
      if (dice.roll(2) === 0) return;
    } else if (act === "change" && known.length > 0) {
      const id = dice.pick(known);
      const body = `changed ${this.steps.length}`;
      updateComment({ id, updates: { body } });
      this.#written.get(id)!.body = body;
    } else if (act === "delete" && known.length > 0) {
      const id = dice.pick(known);
      deleteComment({ id });
      this.#written.delete(id);
    } else if (act === "send" || act === "queue") {
      const shown = selectReviewComments(tab.store.getState(), reviewDraftKey);
      const review = buildReviewAttachmentSnapshot({ reviewDraftKey, cwd: "/w", mode, comments: shown, diffFiles });
      if (!review) return;
      this.#messages.push({ review, isQueued: act === "queue" });
      takeComments([review]);
    } else if (act === "arrive" && this.#messages.length > 0) {
      const [{ review }] = this.#messages.splice(dice.roll(this.#messages.length), 1) as [Message];
      this.#delivered.push(...review.drafts.map(({ id }) => id));
      for (const [at, { context, body, filePath }] of review.attachment.comments.entries()) {
        const { targetLine, lines } = context;
        deepEqual([filePath, targetLine.content, body], [path, ...this.#expect(review.drafts[at]!.id)]);
        deepEqual(
          lines.filter(({ content }) => content === targetLine.content),
          [targetLine],
        );
      }
    } else if (act === "fail" && this.#messages.length > 0) {
      // The host said no, or the person takes a waiting message back to change it.
      const [{ review }] = this.#messages.splice(dice.roll(this.#messages.length), 1) as [Message];
      returnComments([review]);
    } else if (act === "reload") {
      await tab.store.kept.flush();
      this.#tabs[index] = this.#openTab();
      await this.#tabs[index].store.kept.ready;
      for (const { review, isQueued } of this.#messages)
        if (!isQueued) this.#tabs[index].store.getState().takeComments([review]);
    } else if (act === "agent adds") {
      this.#files.splice(dice.roll(this.#files.length + 1), 0, `new ${(this.#lines += 1)}`);
    } else if (act === "agent removes") {
      this.#files.splice(dice.roll(this.#files.length), 1);
    } else if (act === "agent commits") {
      this.#head = [...this.#files];
    }
    await tab.store.kept.flush();
    await this.#catchUp();
  }

  #expect(id: string): [string, string] {
    const { text, body } = this.#written.get(id)!;
    return [text, body];
  }

  /** Each comment is in one place only, and where its line can be seen, it is seen there. */
  #compare(): void {
    const { reviewDraftKey, diffFiles, mode } = this.#look();
    const carried = [...this.#delivered, ...this.#messages.flatMap(({ review }) => review.drafts.map(({ id }) => id))];
    const held = new Set(this.#tabs.flatMap(({ store }) => Object.keys(store.getState().comments)));
    deepEqual([...carried, ...held].toSorted(), [...this.#written.keys()].toSorted());

    const sides = { old: new Set<string>(), new: new Set<string>() };
    for (const { lines } of diffFiles.flatMap(buildNumberedDiffHunks))
      for (const { oldCell, newCell } of lines) {
        if (oldCell) sides.old.add(oldCell.content);
        if (newCell) sides.new.add(newCell.content);
      }
    for (const { store } of this.#tabs) {
      const comments = selectReviewComments(store.getState(), reviewDraftKey);
      const review = buildReviewAttachmentSnapshot({ reviewDraftKey, cwd: "/w", mode, comments, diffFiles });
      const shown = review?.drafts.map(({ id }) => id) ?? [];
      for (const [at, { context }] of (review?.attachment.comments ?? []).entries())
        deepEqual(context.targetLine.content, this.#expect(shown[at]!)[0]);
      const visible = Object.values(store.getState().comments).filter(({ comment }) =>
        sides[comment.side].has(this.#expect(comment.id)[0]),
      );
      deepEqual(shown.toSorted(), visible.map(({ comment }) => comment.id).toSorted());
    }
  }
}

test("no comment is lost, sent twice or put on another line, whatever tabs, messages and agents do", async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  for (let seed = FIRST_SEED; seed < FIRST_SEED + PLAYS; seed += 1) {
    const play = new Play(seed);
    const fault = await play.run().catch((error: unknown) => String(error));
    expect(fault, `REVIEW_SEED=${seed} REVIEW_PLAYS=1: ${play.steps.join(", ")}`).toBeUndefined();
  }
});
