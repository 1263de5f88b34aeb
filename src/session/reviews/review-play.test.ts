/*
 * Plays random sessions in which two tabs review a file while an agent edits, renames and commits
 * it, and checks every step. A seeded dice picks each act; the act runs on one tab or on the file,
 * the tabs then catch up through their shared storage, and the result is compared with what the
 * play itself wrote down. That record goes by the identity of line objects, while the code under
 * test only gets texts and numbers, so a comment that lands on a twin of its line can be told. The
 * order matters: an act, the catching up, the comparison.
 */
import { deepEqual, ok } from "node:assert/strict";
import { expect, onTestFinished, test, vi } from "vitest";
import type { CheckoutDiffFile, DiffLine } from "../../protocol/checkout-records.ts";
import { buildNumberedDiffHunks, type NumberedDiffCell } from "../../protocol/numbered-diff-rows.ts";
import { createDice } from "../../../tests/fakes/dice.ts";
import { createMemoryStore } from "../../../tests/fakes/memory-store.ts";
import { buildReviewAttachmentSnapshot, type ReviewWorkspaceAttachment } from "./build-review-attachment.ts";
import { findCommentedLine, followLine, toCommentedLine } from "./find-commented-line.ts";
import type { CommentedLine } from "./review-comment.ts";
import { buildReviewDraftKey } from "./review-draft-key.ts";
import { createReviewDraftStore, selectReviewComments, type KeptReviewDraftStore } from "./review-draft-store.ts";
import { StrayComments } from "./stray-comments.ts";
import { UnsavedComments } from "./unsaved-comments.ts";

/**
 * A failure names its seed, so REVIEW_SEED=7 REVIEW_PLAYS=1 repeats the seventh play of a default
 * run alone.
 */
const PLAYS = Number(process.env["REVIEW_PLAYS"] ?? 40);
const FIRST_SEED = Number(process.env["REVIEW_SEED"] ?? 1);
const STEPS = 60;
/**
 * Unchanged lines shown on either side of a change. Two changes with six unchanged lines between
 * them still share a hunk; with seven they get two.
 */
const CONTEXT = 3;

/** A line stays itself wherever it goes, and others may say the same. */
interface Line {
  /**
   * Never changed in place: lines are compared as objects, so a rewritten line has to be a new
   * one.
   */
  readonly text: string;
}

/**
 * Replaced as a whole, never changed, since `#look` tells by identity whether its last result
 * still holds.
 */
interface Version {
  path: string;
  lines: readonly Line[];
}

/** Both versions in one list, by their texts, as git compares them. */
function align(before: readonly Line[], after: readonly Line[]): [Line | undefined, Line | undefined][] {
  // `lengths[old][now]` is how many lines the rest of both versions can have in common. The extra
  // row and column stay zero and stand for the end of a version. A cell holds 255 at most, so
  // versions must not share more lines than that.
  const lengths = Array.from({ length: before.length + 1 }, () => new Uint8Array(after.length + 1));
  // From the end to the start, because each cell needs the ones after it.
  for (let old = before.length - 1; old >= 0; old -= 1)
    for (let now = after.length - 1; now >= 0; now -= 1)
      lengths[old]![now] =
        before[old]!.text === after[now]!.text
          ? lengths[old + 1]![now + 1]! + 1
          : Math.max(lengths[old + 1]![now]!, lengths[old]![now + 1]!);
  const rows: [Line | undefined, Line | undefined][] = [];
  let [old, now] = [0, 0];
  while (old < before.length || now < after.length) {
    const [one, other] = [before[old], after[now]];
    // Past the end of `before`, `one` is undefined and must not count as equal to a missing
    // `other`.
    const isSame = one !== undefined && one.text === other?.text;
    // A tie removes first. From [a] to [b] both ways leave 0 in common, so the rows are [a,
    // nothing] and then [nothing, b]: a rewritten line is shown old above new.
    const isRemoved = !isSame && one && (!other || lengths[old + 1]![now]! >= lengths[old]![now + 1]!);
    rows.push([isSame || isRemoved ? one : undefined, isRemoved ? undefined : other]);
    if (isSame || isRemoved) old += 1;
    if (!isRemoved) now += 1;
  }
  return rows;
}

/**
 * Gives no file when nothing differs, and a file without hunks when only the path does.
 */
function diff(before: Version, after: Version): CheckoutDiffFile[] {
  let [old, now] = [1, 1];
  const rows = align(before.lines, after.lines).map(([one, other]) => {
    const type: DiffLine["type"] = !other ? "remove" : one ? "context" : "add";
    // Takes both numbers before they move on, so a hunk can start at those of its first row. For
    // an added line `old` is the number of the next old line.
    const row = { line: { type, content: (other ?? one)!.text }, old, new: now };
    if (one) old += 1;
    if (other) now += 1;
    return row;
  });
  const isShown = (index: number) =>
    rows.slice(Math.max(0, index - CONTEXT), index + CONTEXT + 1).some(({ line }) => line.type !== "context");
  const hunks: CheckoutDiffFile["hunks"] = [];
  for (const [index, row] of rows.entries()) {
    if (!isShown(index)) continue;
    // A row that is shown after one that is not begins the next hunk.
    if (index === 0 || !isShown(index - 1))
      hunks.push({ oldStart: row.old, oldCount: 0, newStart: row.new, newCount: 0, lines: [] });
    hunks.at(-1)!.lines.push(row.line);
  }
  const isRenamed = before.path !== after.path;
  if (hunks.length === 0 && !isRenamed) return [];
  const { path } = after;
  const rest = { isNew: false, isDeleted: false, additions: 0, deletions: 0, hunks };
  return [{ path, ...(isRenamed && { oldPath: before.path }), ...rest }];
}

/** No other line says the same. */
const isSign = (text: string) => /\d/.test(text);

/** What a diff shows around a line, up to the next signs, by how far below the line it is. */
type Surroundings = ReadonlyMap<number, string>;

/**
 * Whoever has seen only this much of both takes them for the same line: also the end of the same function, whatever comes
 * after it.
 */
function looksTheSame(one: Surroundings, other: Surroundings): boolean {
  // Distances that only one of them has seen say nothing for or against.
  const inBoth = [...one].filter(([away]) => other.has(away));
  // The line itself, at distance 0, is among these.
  const above = inBoth.filter(([away]) => away <= 0);
  // Equal texts are not enough without a sign among them: the bodies of all functions here read
  // the same. Nothing in common gives false too, since `some` finds no sign in an empty list.
  return [inBoth, above].some(
    (lines) => lines.every(([away, text]) => other.get(away) === text) && lines.some(([, text]) => isSign(text)),
  );
}

/** What is known by now of the surroundings of a line. Diffs show more of them, and less. */
function addSurroundings(before: Surroundings | undefined, now: Surroundings): Surroundings {
  // One text that differs at a known distance means that lines have come or gone in between. The
  // older distances no longer hold then, and only what is shown now is kept.
  const isAsBefore = [...now].every(([away, text]) => (before?.get(away) ?? text) === text);
  return isAsBefore ? new Map([...(before ?? []), ...now]) : now;
}

/**
 * Each has its own memory, and all share the play's one storage.
 */
interface Tab {
  store: KeptReviewDraftStore;
  strays: StrayComments;
  unsaved: UnsavedComments;
}

/**
 * Its comments belong to it until it arrives or fails. Only one that is not queued takes them
 * again from a reloaded tab.
 */
interface Message {
  review: ReviewWorkspaceAttachment;
  isQueued: boolean;
}

interface Look {
  mode: "uncommitted" | "base";
  reviewDraftKey: string;
  diffFiles: CheckoutDiffFile[];
  /** One, or the two that are shown as the same. */
  getLines: (cell: NumberedDiffCell) => Line[];
  /** By which a person knows a line of many that say the same. */
  getSurroundings: (cell: NumberedDiffCell) => Surroundings;
}

/** Two tabs with a review, and an agent at work on the same file. */
class Play {
  readonly #dice: ReturnType<typeof createDice>;
  readonly #storage = createMemoryStore();
  /**
   * Printed when the play fails. Its length also makes the body of each changed comment a new one.
   */
  readonly steps: string[] = [];
  #tabs: Tab[] = [];
  /**
   * Numbers lines, functions and begun texts alike, so none of them shares its number with
   * another.
   */
  #count = 0;
  /** Of the branch that the work goes into, of the last commit, and as they lie in the folder. */
  #base: Version;
  #head: Version;
  #files: Version;
  /**
   * The last look, with the versions it was made from.
   */
  #shown: { versions: Version[]; look: Look } | undefined;
  /** On the device, until it is known what became of them. */
  #messages: Message[] = [];
  /** What each comment says, and of which line, until it is deleted. */
  readonly #written = new Map<string, { body: string; lines: Line[] }>();
  /**
   * Ids from messages that arrived. No act brings these back to a tab.
   */
  readonly #delivered: string[] = [];
  /** What is being written, and on which lines: each text begins with a number of its own. */
  readonly #begun = new Set<string>();
  /**
   * By the number that the text begins with, which stays as letters are added: "12 ab" still gives
   * 12.
   */
  readonly #begunOn = new Map<number, Line[]>();
  /** Of each comment's lines, as they were shown last. An agent can write the very line anew. */
  readonly #surroundings = new WeakMap<Line[], Surroundings>();
  /** Comments that are shown at their lines, of those whose lines can be seen. */
  readonly seen = { found: 0, visible: 0 };
  /** The latest diff, and which finished comments each tab had at its lines. */
  #before: { shown: string; found: Set<string> } | undefined;

  /**
   * Starts with one function committed beyond the base and another not committed, so both
   * comparisons have something to show. The versions share their line objects, which makes an
   * unchanged line the same line in each.
   */
  constructor(seed: number) {
    this.#dice = createDice(seed);
    const lines = [1, 2, 3].flatMap(() => this.#writeBlock());
    this.#base = { path: "a.ts", lines };
    this.#head = { path: "a.ts", lines: [...lines, ...this.#writeBlock()] };
    this.#files = { path: "a.ts", lines: [...this.#head.lines, ...this.#writeBlock()] };
  }

  #writeLine(): Line {
    return { text: `const someValue = ${(this.#count += 1)};` };
  }

  /**
   * Only the first line has a number. The other six have twins in every other function, which is
   * what makes comments hard to place.
   */
  #writeBlock(): Line[] {
    const name = `function readRow${(this.#count += 1)}() {`;
    return [name, "  if (!row) {", "    return null;", "  }", "  return row;", "}", ""].map((text) => ({ text }));
  }

  async run(): Promise<void> {
    this.#tabs = [await this.#openTab(), await this.#openTab()];
    for (let step = 0; step < STEPS; step += 1) {
      // The time stands still within a step and moves between steps. `takeComments` goes by
      // `updatedAt` to tell whether a comment was changed after its message was made.
      vi.setSystemTime(step * 1000); // People take their time.
      await this.#step();
      this.#compare();
    }
  }

  async #openTab(): Promise<Tab> {
    const store = createReviewDraftStore(this.#storage);
    const unsaved = new UnsavedComments(this.#storage);
    // The next act may read the comments at once, so the stored ones have to be in.
    await store.kept.ready;
    await unsaved.takeUp(this.#look().reviewDraftKey);
    return { store, strays: new StrayComments(store), unsaved };
  }

  /** What a changes view shows. */
  #look(): Look {
    const versions = [this.#base, this.#head, this.#files];
    if (!this.#shown || versions.some((version, at) => version !== this.#shown!.versions[at]))
      this.#shown = { versions, look: this.#compareVersions() };
    return this.#shown.look;
  }

  #compareVersions() {
    // Once nothing is uncommitted the view turns to the base, as after a commit. That changes the
    // key, and the comments have to follow.
    const isDirty = diff(this.#head, this.#files).length > 0;
    const mode = isDirty ? ("uncommitted" as const) : ("base" as const);
    const place = { serverId: "s", workspaceId: "w", cwd: "/w" };
    const reviewDraftKey = buildReviewDraftKey({ ...place, mode, baseRef: "main", ignoreWhitespace: false });
    const before = isDirty ? this.#head : this.#base;
    // A side without a number reads index -1, which gives undefined and is left out. An unchanged
    // row can give two different objects, since rows are matched by text.
    const getLines = ({ oldLineNumber, newLineNumber }: NumberedDiffCell): Line[] =>
      [before.lines[(oldLineNumber ?? 0) - 1], this.#files.lines[(newLineNumber ?? 0) - 1]].filter(
        (line) => line !== undefined,
      );
    const diffFiles = diff(before, this.#files);
    const hunks = diffFiles.flatMap(buildNumberedDiffHunks);
    const getSurroundings = ({ side, lineNumber }: NumberedDiffCell): Surroundings => {
      const isIt = (cell: NumberedDiffCell) => cell.lineNumber === lineNumber;
      // Only the cells of the same side, since the numbers of the two sides are unrelated.
      const shown = hunks
        .map(({ lines }) => lines.flatMap(({ oldCell, newCell }) => (side === "old" ? oldCell : newCell) ?? []))
        .find((cells) => cells.some(isIt))!;
      const index = shown.findIndex(isIt);
      const above = shown.findLastIndex(({ content }, at) => at < index && isSign(content));
      const below = shown.findIndex(({ content }, at) => at > index && isSign(content));
      // Both signs are included. Where there is none, it goes to the edge of the hunk.
      const around = shown.slice(Math.max(above, 0), below < 0 ? undefined : below + 1);
      // For "return null;" the name of its function lies at -2, wherever the function stands in
      // the file.
      return new Map(around.map((cell) => [cell.lineNumber - lineNumber, cell.content]));
    };
    return { mode, reviewDraftKey, diffFiles, getLines, getSurroundings };
  }

  /** The tabs have heard of each other, and of the agent's work. */
  async #catchUp(): Promise<void> {
    const { reviewDraftKey, diffFiles } = this.#look();
    // Twice, because the first tab has already read when the second one writes for the first time.
    for (const _ of [1, 2])
      for (const { store, strays, unsaved } of this.#tabs) {
        await store.kept.flush();
        await store.kept.takeOver();
        strays.follow({ reviewDraftKey, diffFiles, isComparisonChosen: false });
        // Writes what `follow` may have moved, before the next tab reads.
        await store.kept.flush();
        for (const each of unsaved.list(reviewDraftKey))
          each.follow(reviewDraftKey, followLine(diffFiles, each.getLineIn(reviewDraftKey)));
        await unsaved.flush();
      }
  }

  /**
   * Nothing to pick when the diff is empty or only renames the file.
   */
  #pickCell(): NumberedDiffCell | undefined {
    const cells = this.#look()
      .diffFiles.flatMap(buildNumberedDiffHunks)
      .flatMap(({ lines }) => lines.flatMap(({ unifiedCell }) => unifiedCell ?? []));
    return cells.length > 0 ? this.#dice.pick(cells) : undefined;
  }

  async #step(): Promise<void> {
    const dice = this.#dice;
    const index = dice.roll(2);
    const act = dice.pick([...personActs, ...agentActs]);
    this.steps.push(`${act} (${index})`);
    if (isAgentAct(act)) this.#work(act);
    else if (!(await this.#review(act, index))) return;
    // Left out when the other tab is to act first. What was written is on the device by then, but
    // that tab has not read it.
    await this.#tabs[index]!.store.kept.flush();
    await this.#catchUp();
  }

  #work(act: (typeof agentActs)[number]): void {
    const { roll, pick } = this.#dice;
    const lines = [...this.#files.lines];
    // May be just past the last line: adding and rewriting then append, and removing does nothing.
    const place = roll(lines.length + 1);
    if (act === "agent adds a line") lines.splice(place, 0, this.#writeLine());
    else if (act === "agent adds a function") {
      // Only at the start of the file or after an empty line, where no function is cut in two.
      const ends = lines.flatMap(({ text }, at) => (text === "" ? [at + 1] : []));
      lines.splice(pick([0, ...ends]), 0, ...this.#writeBlock());
    } else if (act === "agent removes lines") lines.splice(place, pick([1, 1, 2, 7]));
    else if (act === "agent rewrites a line") lines.splice(place, 1, this.#writeLine());
    else if (act === "agent renames") this.#files = { ...this.#files, path: `${pick(["a", "b", "c"])}.ts` };
    else if (act === "agent commits") this.#head = this.#files;
    else if (act === "agent commits a part") {
      const end = roll(10);
      const rows = align(this.#head.lines, this.#files.lines);
      // The first `end` rows as they are in the folder, the others as they were committed. With 3,
      // changes in rows 0 to 2 are committed and later ones stay uncommitted. A rename is always
      // committed with them.
      const part = rows.flatMap(([one, other], at) => (at < end ? other : one) ?? []);
      this.#head = { path: this.#files.path, lines: part };
    } else if (act === "agent takes the last commit back") this.#head = this.#base;
    if (act === "agent renames") return;
    // Who removes one of two lines that say the same leaves the other to take its place.
    const kept = align(this.#files.lines, lines).flatMap(([one, other]) => (other ? [one ?? other] : []));
    // Makes a new object even if no line has changed, so the next look is built anew.
    this.#files = { ...this.#files, lines: kept };
  }

  /** False when the other tab acts before it has heard of this. */
  async #review(act: (typeof personActs)[number], index: number): Promise<boolean> {
    const dice = this.#dice;
    const tab = this.#tabs[index]!;
    const { comments, addComment, updateComment, deleteComment, takeComments, returnComments } = tab.store.getState();
    const { reviewDraftKey, diffFiles, mode, getLines } = this.#look();
    const known = Object.keys(comments);
    const unsaved = tab.unsaved.list(reviewDraftKey);
    if (act === "comment") {
      const cell = this.#pickCell();
      if (!cell) return true;
      const body = `about ${cell.content}`;
      const { id } = addComment({ key: reviewDraftKey, comment: { ...toCommentedLine(diffFiles, cell), body } });
      // The list is kept and added to later: `#compare` also finds the surroundings by this very
      // array.
      this.#written.set(id, { body, lines: getLines(cell) });
      await tab.store.kept.flush();
      // Half of the time the other tab goes on without knowing of the comment.
      return dice.roll(2) === 0;
    } else if (act === "begin") {
      const cell = this.#pickCell();
      if (!cell) return true;
      const text = `${(this.#count += 1)} `;
      tab.unsaved.begin(reviewDraftKey, toCommentedLine(diffFiles, cell)).setText(text);
      this.#begunOn.set(parseInt(text, 10), getLines(cell));
      this.#begun.add(text);
    } else if (act === "type" && unsaved.length > 0) {
      const each = dice.pick(unsaved);
      // The set holds the latest texts only, since the end of `#compare` looks for each of them
      // word for word.
      this.#begun.delete(each.text);
      each.setText(`${each.text}${dice.pick(["a", "b"])}`);
      this.#begun.add(each.text);
    } else if (act === "save" && unsaved.length > 0) {
      const each = dice.pick(unsaved);
      // The line as the unsaved comment has followed it, which may no longer be where it was
      // begun.
      const { line, text: body } = each;
      const { id } = addComment({ key: reviewDraftKey, comment: { ...line, body } });
      this.#written.set(id, { body, lines: this.#begunOn.get(parseInt(body, 10))! });
      this.#begun.delete(body);
      tab.unsaved.forget((other) => other === each);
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
      if (!review) return true;
      this.#messages.push({ review, isQueued: act === "queue" });
      takeComments([review]);
    } else if (act === "arrive" && this.#messages.length > 0) {
      // Any of them, not the oldest: messages may arrive in another order than they were sent.
      const [{ review }] = this.#messages.splice(dice.roll(this.#messages.length), 1) as [Message];
      this.#delivered.push(...review.drafts.map(({ id }) => id));
      for (const [at, { context, body }] of review.attachment.comments.entries()) {
        const written = this.#written.get(review.drafts[at]!.id)!;
        // The message must quote the first line noted for the comment. Later finds are added
        // behind it, so it stays the first.
        deepEqual([context.targetLine.content, body], [written.lines[0]!.text, written.body]);
      }
    } else if (act === "fail" && this.#messages.length > 0) {
      // The host said no, or the person takes a waiting message back to change it.
      const [{ review }] = this.#messages.splice(dice.roll(this.#messages.length), 1) as [Message];
      // On the tab that acts, which need not be the one that sent it.
      returnComments([review]);
    } else if (act === "reload") {
      await tab.store.kept.flush();
      await tab.unsaved.flush();
      this.#tabs[index] = await this.#openTab();
      // Changes nothing for comments that the new tab did not read from storage, since
      // `takeComments` only takes what is there with the same `updatedAt`.
      for (const { review, isQueued } of this.#messages)
        if (!isQueued) this.#tabs[index].store.getState().takeComments([review]);
    }
    return true;
  }

  /** Each comment is in one place only, and on its own line or on none. */
  #compare(): void {
    const { reviewDraftKey, diffFiles, getLines, getSurroundings } = this.#look();
    // A list, so that a comment carried twice counts twice.
    const carried = [...this.#delivered, ...this.#messages.flatMap(({ review }) => review.drafts.map(({ id }) => id))];
    // A set, since both tabs normally hold the same comments. One that was delivered and is still
    // on a tab appears twice in the sum below and fails the comparison.
    const held = new Set(this.#tabs.flatMap(({ store }) => Object.keys(store.getState().comments)));
    deepEqual([...carried, ...held].toSorted(), [...this.#written.keys()].toSorted());

    const visible = new Set(
      diffFiles
        .flatMap(buildNumberedDiffHunks)
        .flatMap(({ lines }) => lines.flatMap(({ oldCell, newCell }) => [oldCell, newCell]))
        .flatMap((cell) => (cell ? getLines(cell) : [])),
    );
    // Compared as text, since a look can be built anew and show just the same.
    const shown = JSON.stringify(diffFiles);
    const foundBefore = this.#before?.shown === shown ? this.#before.found : null;
    const foundNow = new Set<string>();
    this.#before = { shown, found: foundNow };
    // Unsaved texts give no name, so the rule that a found comment stays found while the diff is
    // the same does not apply to them.
    const check = (commented: CommentedLine, lines: Line[], name = "") => {
      const found = findCommentedLine(diffFiles, commented);
      ok(found || !foundBefore?.has(name), `"${lines[0]!.text}" is as it was, and its comment is apart`);
      if (found) {
        if (name) foundNow.add(name);
        const isOwn = getLines(found.cell).some((line) => lines.includes(line));
        const before = this.#surroundings.get(lines);
        const now = getSurroundings(found.cell);
        // Another line is accepted only where all that was shown of both gives no way to tell them
        // apart.
        ok(isOwn || (before && looksTheSame(before, now)), `"${lines[0]!.text}" is taken for another line`);
        this.#surroundings.set(lines, addSurroundings(before, now));
        // From now on the accepted line counts as the comment's own, beside the earlier ones.
        lines.push(...getLines(found.cell).filter((line) => !lines.includes(line)));
        this.seen.found += 1;
      }
      if (lines.some((line) => visible.has(line))) this.seen.visible += 1;
    };
    const texts = new Set<string>();
    // The tab is part of the name, so a comment found in one tab does not vouch for the other.
    for (const [tab, { store, unsaved }] of this.#tabs.entries()) {
      for (const comment of selectReviewComments(store.getState(), reviewDraftKey))
        check(comment, this.#written.get(comment.id)!.lines, `${tab} ${comment.id}`);
      for (const { text, line } of unsaved.list(reviewDraftKey)) {
        texts.add(text);
        check(line, this.#begunOn.get(parseInt(text, 10))!);
      }
    }
    // One tab that still has the text is enough.
    for (const text of this.#begun) ok(texts.has(text), `"${text}" is lost`);
  }
}

/**
 * Acts listed twice have two chances to be picked. One that finds nothing to work on, such as
 * "save" with nothing begun, passes without effect.
 */
const personActs = [
  "comment",
  "comment",
  "begin",
  "type",
  "type",
  "save",
  "change",
  "delete",
  "send",
  "queue",
  "arrive",
  "fail",
  "reload",
] as const;
const agentActs = [
  "agent adds a line",
  "agent adds a function",
  "agent removes lines",
  "agent rewrites a line",
  "agent renames",
  "agent commits",
  "agent commits a part",
  "agent takes the last commit back",
] as const;
/**
 * Goes by the first word, so no act of a person may begin with "agent".
 */
const isAgentAct = (act: string): act is (typeof agentActs)[number] => act.startsWith("agent");

test("no comment is lost, sent twice or put on another line, whatever tabs, messages and agents do", async () => {
  // Only the date is faked. Timers stay real, so nothing that waits for one gets stuck.
  vi.useFakeTimers({ toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  // Summed over all plays, as the share of one play alone varies. With more than ten plays it must
  // exceed 0.7; with fewer it is enough that some comment was found.
  const seen = { found: 0, visible: 0 };
  for (let seed = FIRST_SEED; seed < FIRST_SEED + PLAYS; seed += 1) {
    const play = new Play(seed);
    // An error becomes text here, so that the expectation can show it together with the seed and
    // the steps that led to it.
    const fault = await play.run().catch((error: unknown) => String(error));
    expect(fault, `REVIEW_SEED=${seed} REVIEW_PLAYS=1: ${play.steps.join(", ")}`).toBeUndefined();
    seen.found += play.seen.found;
    seen.visible += play.seen.visible;
  }
  // Comments whose lines can't be told from others are shown apart, and those are few even in a file of twins.
  expect(seen.found / seen.visible).toBeGreaterThan(PLAYS > 10 ? 0.7 : 0);
});
