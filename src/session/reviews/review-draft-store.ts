import { dequal } from "dequal";
import { z } from "zod";
import { createStore, type StoreApi } from "zustand/vanilla";
import { keepStore, type KeptStore } from "@/base/keep-store";
import type { KeyValueStore } from "@/base/key-value-store";
import { subscribeAppVisible } from "@/device/app-visibility";
import { lastingStore } from "@/device/lasting-store";
import { subscribeStoredByOtherTabs } from "@/device/other-tabs";
import type { ComposerAttachment } from "../composer-attachment.ts";
import { readableEntries, readableList } from "../readable-list.ts";
import { generateMessageId } from "../timeline/message-id.ts";
import {
  ReviewDraftCommentSchema,
  SeenLineSchema,
  type CommentedLine,
  type ReviewComment,
  type ReviewDraftComment,
  type SeenLine,
} from "./review-comment.ts";

const COMMENTS_KEY = "@ruvak:review-draft-store";
/** Apart from the comments: tabs of an older version throw away those with fields that they don't know. */
const LINES_KEY = "@ruvak:review-lines";
/** Of comments that are gone, since a message may bring them back. */
const MOST_LEFT_LINES = 100;

interface HeldComment {
  reviewDraftKey: string;
  comment: ReviewDraftComment;
}
/** By the comment's id: two tabs that change different comments don't lose each other's. */
type Comments = Readonly<Record<string, HeldComment>>;

interface ReviewDrafts {
  comments: Comments;
  /** Where each comment's line was seen last, by the comment's id. */
  lines: Readonly<Record<string, SeenLine>>;
  /** Counts how often comments came from elsewhere than a diff: from the device, or out of a message. */
  returns: number;
}

/** The comments on diffs that no message has taken along yet. */
export interface ReviewDraftStore extends ReviewDrafts {
  addComment: (added: { key: string; comment: CommentedLine & { body: string } }) => ReviewDraftComment;
  /** Changes nothing when the comment is gone. */
  updateComment: (changed: { id: string; updates: { body: string } }) => void;
  deleteComment: (deleted: { id: string }) => void;
  /** To another comparison. Their lines may have other numbers there, or not be there at all. */
  moveComments: (moves: readonly { id: string; key: string; line: CommentedLine }[]) => void;
  /** What a diff shows of their lines. Only writes what has changed. */
  seeLines: (lines: Readonly<Record<string, SeenLine | undefined>>) => void;
  /** Whether an agent is to get a comment whose line is no longer there. */
  setWantedOutdated: (wanted: { id: string; isWanted: boolean }) => void;
  /** A message takes along what its reviews hold. What was written or changed since stays. */
  takeComments: (attachments: readonly ComposerAttachment[]) => void;
  /** The message was taken back. */
  returnComments: (attachments: readonly ComposerAttachment[]) => void;
}

export type KeptReviewDraftStore = StoreApi<ReviewDraftStore> & { kept: KeptStore };

export function createReviewDraftStore(storage: KeyValueStore): KeptReviewDraftStore {
  const store = createStore<ReviewDraftStore>()((set, get) => {
    const change = (revise: (comments: Record<string, HeldComment>) => void) => {
      const comments = { ...get().comments };
      revise(comments);
      set({ comments });
    };
    return {
      comments: {},
      lines: {},
      returns: 0,
      addComment({ key, comment: { seen, ...content } }) {
        const now = new Date().toISOString();
        const comment = { id: generateMessageId(), ...content, createdAt: now, updatedAt: now };
        get().seeLines({ [comment.id]: seen });
        change((comments) => (comments[comment.id] = { reviewDraftKey: key, comment }));
        return comment;
      },
      updateComment({ id, updates }) {
        const held = get().comments[id];
        if (!held) return;
        const comment = { ...held.comment, ...updates, updatedAt: new Date().toISOString() };
        change((comments) => (comments[id] = { ...held, comment }));
      },
      deleteComment({ id }) {
        if (!get().comments[id]) return;
        change((comments) => delete comments[id]);
        const { [id]: _, ...lines } = get().lines;
        set({ lines });
      },
      moveComments(moves) {
        const known = moves.filter(({ id }) => get().comments[id]);
        if (known.length === 0) return;
        change((comments) => {
          for (const {
            id,
            key,
            line: { filePath, side, lineNumber, lineText },
          } of known)
            comments[id] = {
              reviewDraftKey: key,
              comment: { ...comments[id]!.comment, filePath, side, lineNumber, lineText },
            };
        });
        get().seeLines(Object.fromEntries(known.map(({ id, line }) => [id, line.seen])));
      },
      seeLines(seen) {
        const { lines, comments } = get();
        const changed = Object.entries(seen).filter(([id, line]) => line && !dequal(line, lines[id]));
        if (changed.length === 0) return;
        const next = { ...lines, ...Object.fromEntries(changed) } as Record<string, SeenLine>;
        const left = Object.keys(next).filter((id) => !comments[id] && !(id in seen));
        for (const id of left.slice(0, -MOST_LEFT_LINES)) delete next[id];
        set({ lines: next });
      },
      setWantedOutdated({ id, isWanted }) {
        const { comments, lines } = get();
        if (!comments[id]) return;
        const { filePath, lineNumber } = comments[id].comment;
        const line = lines[id] ?? { filePath, lineNumber, above: [], below: [] };
        get().seeLines({ [id]: { ...line, isWantedOutdated: isWanted } });
      },
      takeComments(attachments) {
        const taken = listHeld(attachments).filter(
          ({ comment: { id, updatedAt } }) => get().comments[id]?.comment.updatedAt === updatedAt,
        );
        if (taken.length === 0) return;
        change((comments) => {
          for (const { comment } of taken) delete comments[comment.id];
        });
      },
      returnComments(attachments) {
        const returned = listHeld(attachments).filter(({ comment }) => !get().comments[comment.id]);
        if (returned.length === 0) return;
        change((comments) => {
          for (const held of returned) comments[held.comment.id] = held;
        });
        set(({ returns }) => ({ returns: returns + 1 }));
      },
    };
  });
  const keptLines = keepStore(store, {
    storage,
    key: LINES_KEY,
    version: 1,
    select: ({ lines }) => ({ lines }),
    parse: (stored) => StoredLinesSchema.safeParse(stored).data ?? {},
  });
  const keptComments = keepStore(store, {
    storage,
    key: COMMENTS_KEY,
    version: 2,
    select: ({ comments }) => ({ comments }),
    parse: parseComments,
    toStored: ({ comments }) => ({ drafts: groupByKey(comments) }),
  });
  const kept = joinKept(keptLines, keptComments);
  void kept.ready.then(() => store.setState(({ returns }) => ({ returns: returns + 1 })));
  return Object.assign(store, { kept });
}

/** Makes one of several records that are read and written together. */
function joinKept(...all: readonly KeptStore[]): KeptStore {
  const forAll = (act: (kept: KeptStore) => Promise<void>) => Promise.all(all.map(act)).then(() => {});
  return {
    ready: forAll(({ ready }) => ready),
    isReady: () => all.every(({ isReady }) => isReady()),
    flush: () => forAll(({ flush }) => flush()),
    takeOver: () => forAll(({ takeOver }) => takeOver()),
  };
}

function listHeld(attachments: readonly ComposerAttachment[]): HeldComment[] {
  return attachments.flatMap((attachment) => {
    if (attachment.kind !== "review") return [];
    const { reviewDraftKey, drafts } = attachment;
    return drafts.map((comment) => ({ reviewDraftKey, comment }));
  });
}

/** On the device they lie in one list for each comparison. */
function groupByKey(comments: Comments): Record<string, ReviewDraftComment[]> {
  const drafts: Record<string, ReviewDraftComment[]> = {};
  for (const { reviewDraftKey, comment } of Object.values(comments)) (drafts[reviewDraftKey] ??= []).push(comment);
  return drafts;
}

const StoredSchema = z.object({ drafts: z.record(z.string(), readableList(ReviewDraftCommentSchema).catch([])) });

function parseComments(stored: unknown): { comments?: Comments } {
  const { success, data } = StoredSchema.safeParse(stored);
  if (!success) return {};
  const held = Object.entries(data.drafts).flatMap(([reviewDraftKey, list]) =>
    list.map((comment) => [comment.id, { reviewDraftKey, comment }] as const),
  );
  return { comments: Object.fromEntries(held) };
}

const StoredLinesSchema = z.object({ lines: readableEntries(SeenLineSchema) });

const joined = new WeakMap<ReviewDraftComment, ReviewComment>();

/** The same object for as long as both are the same. */
function withSeenLine(comment: ReviewDraftComment, seen: SeenLine | undefined): ReviewComment {
  if (!seen) return comment;
  const known = joined.get(comment);
  if (known?.seen === seen) return known;
  const next = { ...comment, seen };
  joined.set(comment, next);
  return next;
}

/** The comments of one comparison, oldest first. */
export function selectReviewComments(
  { comments, lines }: Pick<ReviewDrafts, "comments" | "lines">,
  key: string,
): ReviewComment[] {
  return Object.values(comments)
    .flatMap(({ reviewDraftKey, comment }) =>
      reviewDraftKey === key ? [withSeenLine(comment, lines[comment.id])] : [],
    )
    .toSorted((one, other) => Date.parse(one.createdAt) - Date.parse(other.createdAt));
}

let store: KeptReviewDraftStore | undefined;

/** The instance that the app uses. It reads what is kept when it is first asked for. */
export function getReviewDraftStore(): KeptReviewDraftStore {
  if (store) return store;
  const created = createReviewDraftStore(lastingStore);
  store = created;
  const takeOver = () => void created.kept.takeOver();
  subscribeStoredByOtherTabs(COMMENTS_KEY, takeOver);
  subscribeStoredByOtherTabs(LINES_KEY, takeOver);
  // A page that was asleep has heard nothing of the others.
  subscribeAppVisible(takeOver);
  return created;
}

const hasReview = (attachments: readonly ComposerAttachment[]) => attachments.some(({ kind }) => kind === "review");

/**
 * Takes the comments of a review off their diffs, since a message that leaves its composer carries them now. This is
 * done at once, except while the app starts and the stored comments are still being read.
 */
export async function takeReviewComments(attachments: readonly ComposerAttachment[]): Promise<void> {
  if (!hasReview(attachments)) return;
  const { kept, getState } = getReviewDraftStore();
  if (!kept.isReady()) await kept.ready;
  getState().takeComments(attachments);
}

/** For a message that did not arrive, or is to be changed before it goes out. */
export function returnReviewComments(attachments: readonly ComposerAttachment[]): void {
  if (hasReview(attachments)) getReviewDraftStore().getState().returnComments(attachments);
}

/** Before something else gives up comments that have just come back. */
export async function flushReviewDrafts(): Promise<void> {
  await store?.kept.flush();
}
