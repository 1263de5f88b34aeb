import { dequal } from "dequal";
import { z } from "zod";
import { readValidatedJson, type ListableKeyValueStore } from "@/base/key-value-store";
import { Listeners } from "@/base/listeners";
import { getIsAppActivelyVisible, subscribeAppActivelyVisible } from "@/device/app-visibility";
import { lastingStore } from "@/device/lasting-store";
import { readableEntries } from "../readable-list.ts";
import { generateMessageId } from "../timeline/message-id.ts";
import { UnfinishedTexts } from "../unfinished-texts.ts";
import { fromOtherComparison } from "./find-commented-line.ts";
import { ReviewDraftCommentSchema, SeenLineSchema, type CommentedLine } from "./review-comment.ts";
import { canFollowComparison, getReviewPlace } from "./review-draft-key.ts";

/** Apart from the finished comments, which go with the next message. Then comes the workspace's name. */
const KEY_PREFIX = "@ruvak:unsaved-comment:";
/** All of them lay there together once. */
const FORMER_KEY = "@ruvak:review-unsaved-comments";
/** What is typed within this time is written at once. */
const WRITE_DELAY_MS = 200;

const { filePath, side, lineNumber, lineText } = ReviewDraftCommentSchema.shape;
const StoredCommentSchema = z.object({
  reviewDraftKey: z.string(),
  line: z.object({ filePath, side, lineNumber, lineText, seen: SeenLineSchema.optional() }),
  commentId: z.string().nullable(),
  saved: z.string(),
  text: z.string(),
});
type StoredComment = z.infer<typeof StoredCommentSchema>;
const FormerSchema = z.object({ state: z.object({ comments: readableEntries(StoredCommentSchema) }) });

const startOf = (reviewDraftKey: string) => `${getReviewPlace(reviewDraftKey)}:`;

/** What is being written on a line. Its editor may be taken out of the page and put back meanwhile. */
export class UnsavedComment {
  readonly key = generateMessageId();
  /** Null for a new one. */
  readonly commentId: string | null;
  /** What it said before. */
  readonly saved: string;
  readonly #changed: (isTyped: boolean) => void;
  #reviewDraftKey: string;
  #line: CommentedLine;
  #text: string;
  #cursor: number | null;
  #views = 0;

  constructor({ reviewDraftKey, line, commentId, saved, text }: StoredComment, changed: (isTyped: boolean) => void) {
    this.commentId = commentId;
    this.saved = saved;
    this.#changed = changed;
    this.#reviewDraftKey = reviewDraftKey;
    this.#line = line;
    this.#text = text;
    this.#cursor = null;
  }

  get reviewDraftKey(): string {
    return this.#reviewDraftKey;
  }

  /** As it was seen last. */
  get line(): CommentedLine {
    return this.#line;
  }

  /** To be looked for in this comparison. */
  getLineIn(reviewDraftKey: string): CommentedLine {
    return reviewDraftKey === this.#reviewDraftKey ? this.#line : fromOtherComparison(this.#line);
  }

  get text(): string {
    return this.#text;
  }

  get isChanged(): boolean {
    return this.#text !== this.saved;
  }

  /** Where the editor had its cursor when it was last there; null when it had not the focus. */
  get cursor(): number | null {
    return this.#cursor;
  }

  /** An editor shows it. */
  get isOpen(): boolean {
    return this.#views > 0;
  }

  setText(text: string): void {
    this.#text = text;
    this.#changed(true);
  }

  setCursor(cursor: number | null): void {
    this.#cursor = cursor;
  }

  /** The line has another place, or is shown in another comparison. */
  follow(reviewDraftKey: string, line: CommentedLine): void {
    if (reviewDraftKey === this.#reviewDraftKey && dequal(line, this.#line)) return;
    this.#reviewDraftKey = reviewDraftKey;
    this.#line = line;
    this.#changed(false);
  }

  /** To be called for each editor that shows it. Gives back what ends that. */
  hold(): () => void {
    this.#views += 1;
    return () => void (this.#views -= 1);
  }

  toStored(): StoredComment {
    const { reviewDraftKey, line, commentId, saved, text } = this;
    return { reviewDraftKey, line, commentId, saved, text };
  }
}

/**
 * Comments that were begun, and neither saved nor given up. A stray tap, an agent's commit or a reload can close an editor in
 * the middle of a sentence. Typing changes the comment alone; the device follows in a moment.
 */
export class UnsavedComments {
  /** Called when some were taken up that another window had left. */
  readonly arrived = new Listeners();
  readonly #storage: ListableKeyValueStore;
  readonly #texts: UnfinishedTexts<StoredComment>;
  /** By the keys of their records. The last begun is the last. */
  readonly #byKey = new Map<string, UnsavedComment>();
  readonly #changed = new Set<string>();
  /** The reviews that were looked at. */
  readonly #seen = new Set<string>();
  #former: Promise<void> | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(storage: ListableKeyValueStore) {
    this.#storage = storage;
    this.#texts = new UnfinishedTexts({ storage, prefix: KEY_PREFIX, schema: StoredCommentSchema });
    this.#texts.released.add(() => void this.takeUpMore());
  }

  #add(key: string, stored: StoredComment): UnsavedComment {
    const unsaved = new UnsavedComment(stored, (isTyped) => {
      // Another window may be writing it, as long as it is only looked at here.
      if (!isTyped && this.#texts.isCommon(key)) return;
      this.#changed.add(key);
      this.#timer ??= setTimeout(() => void this.#write(), WRITE_DELAY_MS);
    });
    this.#byKey.set(key, unsaved);
    return unsaved;
  }

  begin(reviewDraftKey: string, line: CommentedLine, edited?: { id: string; body: string }): UnsavedComment {
    const text = edited?.body ?? "";
    const stored = { reviewDraftKey, line, commentId: edited?.id ?? null, saved: text, text };
    return this.#add(this.#texts.createKey(startOf(reviewDraftKey)), stored);
  }

  /** Goes on with what was begun in a workspace, in windows that are gone. */
  async takeUp(reviewDraftKey: string): Promise<void> {
    const start = startOf(reviewDraftKey);
    this.#seen.add(reviewDraftKey);
    await (this.#former ??= this.#readFormer().catch(reportFailure));
    const left = await this.#texts.takeUp(start);
    for (const { key, text } of left.toReversed()) this.#add(key, text);
    if (left.length > 0) this.arrived.call();
  }

  /** The same for all that were looked at: another window may have ended meanwhile. */
  async takeUpMore(): Promise<void> {
    for (const reviewDraftKey of this.#seen) await this.takeUp(reviewDraftKey);
  }

  async #readFormer(): Promise<void> {
    const former = await readValidatedJson(this.#storage, FORMER_KEY, FormerSchema);
    if (!former) return;
    for (const stored of Object.values(former.state.comments)) {
      const key = this.#texts.createKey(startOf(stored.reviewDraftKey));
      await this.#texts.keep(key, stored);
      this.#texts.leave(key);
    }
    await this.#storage.removeItem(FORMER_KEY);
  }

  /** All of a workspace that say something, the last begun first. */
  list(reviewDraftKey: string): UnsavedComment[] {
    const place = getReviewPlace(reviewDraftKey);
    return [...this.#byKey.values()]
      .filter((unsaved) => unsaved.isChanged && getReviewPlace(unsaved.reviewDraftKey) === place)
      .toReversed();
  }

  /** A comment that no editor shows, though its comparison is shown. */
  findLeft(reviewDraftKey: string, isComparisonChosen: boolean): UnsavedComment | undefined {
    return this.list(reviewDraftKey).find(
      ({ isOpen, reviewDraftKey: from }) =>
        !isOpen && (from === reviewDraftKey || canFollowComparison(from, reviewDraftKey, isComparisonChosen)),
    );
  }

  forget(isForgotten: (unsaved: UnsavedComment) => boolean): void {
    for (const [key, unsaved] of this.#byKey) {
      if (!isForgotten(unsaved)) continue;
      this.#byKey.delete(key);
      this.#changed.delete(key);
      this.#texts.forget(key).catch(reportFailure);
    }
  }

  async #write(): Promise<void> {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const changed = [...this.#changed];
    this.#changed.clear();
    const write = async (key: string) => {
      const unsaved = this.#byKey.get(key);
      if (unsaved?.isChanged) await this.#texts.keep(key, unsaved.toStored());
      else await this.#texts.forget(key);
    };
    await Promise.all(changed.map(write)).catch(reportFailure);
  }

  /**
   * Resolves once all that was typed is on the device. Writes also what is there already: where windows don't know of each
   * other, another one may have removed it.
   */
  flush(): Promise<void> {
    for (const [key, { isChanged }] of this.#byKey) if (isChanged && !this.#texts.isCommon(key)) this.#changed.add(key);
    return this.#write();
  }
}

function reportFailure(error: unknown): void {
  console.warn("[Reviews] A comment that is being written is not kept on this device", error);
}

let unsavedComments: UnsavedComments | undefined;

/** The instance that the app uses. */
export function getUnsavedComments(): UnsavedComments {
  if (unsavedComments) return unsavedComments;
  const created = new UnsavedComments(lastingStore);
  unsavedComments = created;
  // A page that goes out of sight may not come back.
  subscribeAppActivelyVisible(() => void (getIsAppActivelyVisible() ? created.takeUpMore() : created.flush()));
  return created;
}
