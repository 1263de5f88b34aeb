import { dequal } from "dequal";
import { z } from "zod";
import { createStore, type StoreApi } from "zustand/vanilla";
import { keepStore, type KeptStore } from "@/base/keep-store";
import type { KeyValueStore } from "@/base/key-value-store";
import { subscribeAppVisible } from "@/device/app-visibility";
import { lastingStore } from "@/device/lasting-store";
import { subscribeStoredByOtherTabs } from "@/device/other-tabs";
import { readableEntries } from "../readable-list.ts";
import { generateMessageId } from "../timeline/message-id.ts";
import { fromOtherComparison } from "./find-commented-line.ts";
import { ReviewDraftCommentSchema, SeenLineSchema, type CommentedLine } from "./review-comment.ts";
import { canFollowComparison, getReviewPlace } from "./review-draft-key.ts";

/** Apart from the finished comments, which go with the next message. */
const STORAGE_KEY = "@ruvak:review-unsaved-comments";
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
const StoredSchema = z.object({ comments: readableEntries(StoredCommentSchema) });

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

interface UnsavedState {
  /** By an id that no other tab uses. */
  comments: Readonly<Record<string, StoredComment>>;
  /** What the device keeps has been read. */
  isRead: boolean;
}

/**
 * Comments that were begun, and neither saved nor given up. A stray tap, an agent's commit or a reload can close an editor in
 * the middle of a sentence. Typing changes the comment alone; the store and the device follow in a moment.
 */
export class UnsavedComments {
  readonly store: StoreApi<UnsavedState>;
  readonly #kept: KeptStore;
  /** The last begun is the last. */
  readonly #byId = new Map<string, UnsavedComment>();
  readonly #changed = new Set<UnsavedComment>();
  /**
   * The comments that were found on the device at the start. Another tab may be editing them, so the stored text counts
   * until they are changed in this tab.
   */
  readonly #found = new Map<UnsavedComment, { id: string; stored: StoredComment }>();
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(storage: KeyValueStore) {
    this.store = createStore<UnsavedState>()(() => ({ comments: {}, isRead: false }));
    this.#kept = keepStore(this.store, {
      storage,
      key: STORAGE_KEY,
      version: 1,
      select: ({ comments }) => ({ comments }),
      parse: (stored) => StoredSchema.safeParse(stored).data ?? {},
    });
    void this.#kept.ready.then(() => {
      for (const [id, stored] of Object.entries(this.store.getState().comments))
        if (!this.#byId.has(id)) this.#found.set(this.#add(id, stored), { id, stored });
      this.store.setState({ isRead: true });
    });
  }

  #add(id: string, stored: StoredComment): UnsavedComment {
    const unsaved: UnsavedComment = new UnsavedComment(stored, (isTyped) => {
      if (!isTyped && this.#found.has(unsaved)) return;
      this.#changed.add(unsaved);
      this.#timer ??= setTimeout(() => this.#write(), WRITE_DELAY_MS);
    });
    this.#byId.set(id, unsaved);
    return unsaved;
  }

  begin(reviewDraftKey: string, line: CommentedLine, edited?: { id: string; body: string }): UnsavedComment {
    const text = edited?.body ?? "";
    return this.#add(generateMessageId(), { reviewDraftKey, line, commentId: edited?.id ?? null, saved: text, text });
  }

  /** All of a workspace that say something, the last begun first. */
  list(reviewDraftKey: string): UnsavedComment[] {
    const place = getReviewPlace(reviewDraftKey);
    return [...this.#byId.values()]
      .filter(
        (unsaved) => unsaved.isChanged && !this.isFinished(unsaved) && getReviewPlace(unsaved.reviewDraftKey) === place,
      )
      .toReversed();
  }

  /** A comment that no editor shows, though its comparison is shown. */
  findLeft(reviewDraftKey: string, isComparisonChosen: boolean): UnsavedComment | undefined {
    return this.list(reviewDraftKey).find(
      ({ isOpen, reviewDraftKey: from }) =>
        !isOpen && (from === reviewDraftKey || canFollowComparison(from, reviewDraftKey, isComparisonChosen)),
    );
  }

  /** Another tab has finished it, and here it was only looked at. */
  isFinished(unsaved: UnsavedComment): boolean {
    const found = this.#found.get(unsaved);
    return found !== undefined && !this.#changed.has(unsaved) && !(found.id in this.store.getState().comments);
  }

  forget(isForgotten: (unsaved: UnsavedComment) => boolean): void {
    const { comments } = this.store.getState();
    const forgotten = [...this.#byId].filter(([, unsaved]) => isForgotten(unsaved));
    for (const [id] of forgotten) this.#byId.delete(id);
    this.#write(forgotten.flatMap(([id, unsaved]) => (this.#isElsewhere(id, unsaved, comments) ? [] : [id])));
  }

  /** Another tab has gone on with it. */
  #isElsewhere(id: string, unsaved: UnsavedComment, comments: UnsavedState["comments"]): boolean {
    const found = this.#found.get(unsaved);
    return found !== undefined && comments[id]?.text !== found.stored.text;
  }

  #write(forgotten: readonly string[] = []): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const { comments: before } = this.store.getState();
    const comments = { ...before };
    for (const id of forgotten) delete comments[id];
    const changed = [...this.#byId].filter(([, unsaved]) => this.#changed.has(unsaved));
    for (const [known, unsaved] of changed) {
      const id = this.#makeOwn(known, unsaved, comments);
      if (unsaved.isChanged) comments[id] = unsaved.toStored();
      else delete comments[id];
    }
    this.#changed.clear();
    if (!dequal(comments, before)) this.store.setState({ comments });
  }

  #makeOwn(known: string, unsaved: UnsavedComment, comments: Record<string, StoredComment>): string {
    if (!this.#found.has(unsaved)) return known;
    if (!this.#isElsewhere(known, unsaved, comments)) delete comments[known];
    this.#found.delete(unsaved);
    const id = generateMessageId();
    this.#byId.delete(known);
    this.#byId.set(id, unsaved);
    return id;
  }

  /** Resolves once all that was typed is on the device. */
  flush(): Promise<void> {
    this.#write();
    return this.#kept.flush();
  }

  /** To be called when another tab has written. */
  async takeOver(): Promise<void> {
    await this.#kept.takeOver();
    // The other tab may have given up a comment that is still being written here.
    const { comments } = this.store.getState();
    for (const [id, unsaved] of this.#byId)
      if (!(id in comments) && unsaved.isChanged && !this.#found.has(unsaved)) this.#changed.add(unsaved);
    this.#write();
  }
}

let unsavedComments: UnsavedComments | undefined;

/** The instance that the app uses. It reads what is kept when it is first asked for. */
export function getUnsavedComments(): UnsavedComments {
  if (unsavedComments) return unsavedComments;
  const created = new UnsavedComments(lastingStore);
  unsavedComments = created;
  subscribeStoredByOtherTabs(STORAGE_KEY, () => void created.takeOver());
  // A page that goes out of sight may not come back.
  subscribeAppVisible(() => void created.flush());
  return created;
}
