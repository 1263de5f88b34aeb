import type { StoreApi } from "zustand/vanilla";
import type { WorkspaceAttachment } from "@/session/composer-attachment";
import type { ReviewWorkspaceAttachment } from "@/session/reviews/build-review-attachment";
import {
  workspaceAttachmentsStore,
  type WorkspaceAttachmentsStore,
} from "@/session/workspace-attachments/workspace-attachments-store";

/**
 * Offers the comments on a diff to a workspace's composers, beside whatever else they were handed. A review is offered for
 * as long as one of the views that show it is there.
 */
export class ShownReviews {
  readonly #store: StoreApi<WorkspaceAttachmentsStore>;
  /** How many views show it, by place and review. */
  readonly #views = new Map<string, number>();

  constructor(store: StoreApi<WorkspaceAttachmentsStore>) {
    this.#store = store;
  }

  /** Gives back what ends it. To replace a review, show the next one first: then it keeps its place. */
  show(scopeKey: string, review: ReviewWorkspaceAttachment): () => void {
    const key = JSON.stringify([scopeKey, review.reviewDraftKey]);
    this.#views.set(key, (this.#views.get(key) ?? 0) + 1);
    this.#change(scopeKey, review.reviewDraftKey, review);
    let isOver = false;
    return () => {
      if (isOver) return;
      isOver = true;
      const left = this.#views.get(key)! - 1;
      if (left > 0) this.#views.set(key, left);
      else {
        this.#views.delete(key);
        this.#change(scopeKey, review.reviewDraftKey, null);
      }
    };
  }

  #change(scopeKey: string, draftKey: string, next: ReviewWorkspaceAttachment | null): void {
    const { attachmentsByScope, setWorkspaceAttachments } = this.#store.getState();
    const before = attachmentsByScope.get(scopeKey) ?? [];
    const isSame = (each: WorkspaceAttachment) => each.kind === "review" && each.reviewDraftKey === draftKey;
    const place = before.findIndex(isSame);
    const attachments = before.filter((each) => !isSame(each));
    if (next) attachments.splice(place < 0 ? attachments.length : place, 0, next);
    setWorkspaceAttachments({ scopeKey, attachments });
  }
}

/** The instance that the app uses. */
export const shownReviews = new ShownReviews(workspaceAttachmentsStore);
