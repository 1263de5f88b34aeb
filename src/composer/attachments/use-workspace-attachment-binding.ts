import { useRef, useState } from "react";
import {
  isWorkspaceAttachment,
  type ComposerAttachment,
  type UserComposerAttachment,
  type WorkspaceAttachment,
} from "@/session/composer-attachment";
import { returnReviewComments, takeReviewComments } from "@/session/reviews/review-draft-store";
import { getAttachmentKey } from "@/session/workspace-attachments/attachment-key";
import { workspaceAttachmentsStore } from "@/session/workspace-attachments/workspace-attachments-store";
import { useStableEvent } from "@/ui/use-stable-event";

interface Options {
  /** What the person attached. */
  normalAttachments: readonly UserComposerAttachment[];
  /** What other parts of the workspace have published for this composer. */
  workspaceAttachments: readonly WorkspaceAttachment[];
  onOpenWorkspaceAttachment?: ((attachment: WorkspaceAttachment) => void) | undefined;
}

type Attachments = readonly ComposerAttachment[];
const keysOf = (attachments: Attachments) => attachments.filter(isWorkspaceAttachment).map(getAttachmentKey);

/**
 * Lets a composer show and send what other parts of the workspace have published. It belongs to them: the composer only
 * hides it while a message is under way, and has it removed everywhere once that has arrived.
 */
export function useWorkspaceAttachmentBinding(options: Options) {
  const { normalAttachments, workspaceAttachments } = options;
  const [hiddenKeys, setHiddenKeys] = useState<readonly string[]>([]);
  const keys = keysOf(workspaceAttachments);
  const stillHidden = hiddenKeys.filter((key) => keys.includes(key));
  // What is no longer published is shown when it comes back.
  if (stillHidden.length < hiddenKeys.length) setHiddenKeys(stillHidden);
  const visible = workspaceAttachments.filter((_, index) => !stillHidden.includes(keys[index]!));

  const join = (attachments: Attachments): Attachments =>
    visible.length > 0 ? [...attachments, ...visible] : attachments;
  const hide = (attachments: Attachments) =>
    setHiddenKeys((hidden) => {
      const more = keysOf(attachments).filter((key) => !hidden.includes(key));
      return more.length > 0 ? [...hidden, ...more] : hidden;
    });
  /** Of messages whose fate is not known yet. There can be several. */
  const underWay = useRef(new Set<Attachments>());
  const resetSuppression = () => {
    const sent = keysOf([...underWay.current].flat());
    setHiddenKeys((hidden) => (hidden.every((key) => sent.includes(key)) ? hidden : sent));
  };

  /** For a message that is out of this composer's hands. */
  const clearSentAttachments = useStableEvent((sent: Attachments) =>
    workspaceAttachmentsStore.getState().removeSentContextAttachments(sent),
  );
  /** The comments of a review are with the message from here on: another composer would send them too. */
  const takeReviews = useStableEvent((outgoing: Attachments) => void takeReviewComments(outgoing));

  return {
    selectedAttachments: join(normalAttachments),
    buildOutgoingAttachments: useStableEvent(join),
    /** False for what the composer holds itself. */
    removeAttachment: useStableEvent(
      ({ selectedAttachments, index }: { selectedAttachments: Attachments; index: number }): boolean => {
        const removed = selectedAttachments[index];
        if (!removed || !isWorkspaceAttachment(removed)) return false;
        // A review is only hidden here: its comments are still there, and other composers may send them.
        if (removed.kind === "review") hide([removed]);
        else workspaceAttachmentsStore.getState().removeWorkspaceAttachmentsMatching(getAttachmentKey(removed));
        return true;
      },
    ),
    /** False when there is nothing to open. */
    openAttachment: useStableEvent(({ attachment }: { attachment: ComposerAttachment }): boolean => {
      if (attachment.kind !== "review") return false;
      options.onOpenWorkspaceAttachment?.(attachment);
      return true;
    }),
    beginSubmit: useStableEvent((outgoing: Attachments) => {
      underWay.current.add(outgoing);
      hide(outgoing);
      takeReviews(outgoing);
    }),
    takeReviews,
    /** To be called as soon as it is known that the message did not arrive: the device has no other copy. */
    returnReviews: useStableEvent((unsent: Attachments) => returnReviewComments(unsent)),
    clearSentAttachments,
    completeSubmit: useStableEvent(
      ({
        result,
        outgoingAttachments,
      }: {
        result: "submitted" | "queued" | "failed" | "noop";
        outgoingAttachments: Attachments;
      }) => {
        underWay.current.delete(outgoingAttachments);
        if (result === "submitted") clearSentAttachments(outgoingAttachments);
        if (result !== "noop") resetSuppression();
      },
    ),
    resetSuppression: useStableEvent(resetSuppression),
  };
}

export type WorkspaceAttachmentBinding = ReturnType<typeof useWorkspaceAttachmentBinding>;
