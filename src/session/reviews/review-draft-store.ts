import { z } from "zod";
import { createStore, type StoreApi } from "zustand/vanilla";
import { keepStore, type KeptStore } from "@/base/keep-store";
import type { KeyValueStore } from "@/base/key-value-store";
import { subscribeAppVisible } from "@/device/app-visibility";
import { keyValueStore } from "@/device/key-value-store";
import { subscribeStoredByOtherTabs } from "@/device/other-tabs";
import type { ComposerAttachment } from "../composer-attachment.ts";
import { generateMessageId } from "../timeline/message-id.ts";
import { ReviewDraftCommentSchema, type CommentedLine, type ReviewDraftComment } from "./review-comment.ts";

const STORAGE_KEY = "@ruvak:review-draft-store";

interface HeldComment {
  reviewDraftKey: string;
  comment: ReviewDraftComment;
}
/** By the comment's id: two tabs that change different comments don't lose each other's. */
type Comments = Readonly<Record<string, HeldComment>>;

interface ReviewDrafts {
  comments: Comments;
  /** Counts how often comments came from elsewhere than a diff: from the device, or out of a message. */
  returns: number;
}

/** The comments on diffs that no message has taken along yet. */
export interface ReviewDraftStore extends ReviewDrafts {
  addComment: (added: { key: string; comment: CommentedLine & { body: string } }) => ReviewDraftComment;
  /** Changes nothing when the comment is gone. */
  updateComment: (changed: { id: string; updates: Partial<CommentedLine & { body: string }> }) => void;
  deleteComment: (deleted: { id: string }) => void;
  /** To another comparison, where their lines may have other numbers. */
  moveComments: (moves: readonly { id: string; key: string; line: CommentedLine }[]) => void;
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
      returns: 0,
      addComment({ key, comment: content }) {
        const now = new Date().toISOString();
        const comment = { id: generateMessageId(), ...content, createdAt: now, updatedAt: now };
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
        if (get().comments[id]) change((comments) => delete comments[id]);
      },
      moveComments(moves) {
        const known = moves.filter(({ id }) => get().comments[id]);
        if (known.length === 0) return;
        change((comments) => {
          for (const { id, key, line } of known)
            comments[id] = { reviewDraftKey: key, comment: { ...comments[id]!.comment, ...line } };
        });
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
  const kept = keepStore(store, {
    storage,
    key: STORAGE_KEY,
    version: 2,
    select: ({ comments }) => ({ comments }),
    parse: parseComments,
    toStored: ({ comments }) => ({ drafts: groupByKey(comments) }),
  });
  void kept.ready.then(() => store.setState(({ returns }) => ({ returns: returns + 1 })));
  return Object.assign(store, { kept });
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

const StoredSchema = z.object({ drafts: z.record(z.string(), z.array(z.unknown()).catch([])) });

function parseComments(stored: unknown): { comments?: Comments } {
  const { success, data } = StoredSchema.safeParse(stored);
  if (!success) return {};
  const held = Object.entries(data.drafts).flatMap(([reviewDraftKey, list]) =>
    list.flatMap((entry): HeldComment[] => {
      const comment = ReviewDraftCommentSchema.safeParse(entry);
      return comment.success ? [{ reviewDraftKey, comment: comment.data }] : [];
    }),
  );
  return { comments: Object.fromEntries(held.map((each) => [each.comment.id, each])) };
}

/** Those of one comparison, oldest first. */
export function selectReviewComments({ comments }: Pick<ReviewDrafts, "comments">, key: string): ReviewDraftComment[] {
  return Object.values(comments)
    .flatMap(({ reviewDraftKey, comment }) => (reviewDraftKey === key ? [comment] : []))
    .toSorted((one, other) => Date.parse(one.createdAt) - Date.parse(other.createdAt));
}

let store: KeptReviewDraftStore | undefined;

/** The instance that the app uses. It reads what is kept when it is first asked for. */
export function getReviewDraftStore(): KeptReviewDraftStore {
  if (store) return store;
  const created = createReviewDraftStore(keyValueStore);
  store = created;
  const takeOver = () => void created.kept.takeOver();
  subscribeStoredByOtherTabs(STORAGE_KEY, takeOver);
  // A page that was asleep has heard nothing of the others.
  subscribeAppVisible(takeOver);
  return created;
}

const hasReview = (attachments: readonly ComposerAttachment[]) => attachments.some(({ kind }) => kind === "review");

/** For a message that leaves its composer with these. At once, but for the app's start, when it is not known what there is. */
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
