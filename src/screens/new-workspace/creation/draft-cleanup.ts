import { toDraftInputIfReady } from "@/session/drafts/draft-record";
import { getDraftStore } from "@/session/drafts/draft-store";
import { workspaceDraftSubmissions } from "@/session/create-flow/draft-submission-store";
import { buildDraftWorkspaceAttachmentScopeKey } from "@/session/workspace-attachments/scope-key";
import { workspaceAttachmentsStore } from "@/session/workspace-attachments/workspace-attachments-store";

interface Box {
  draftKey: string;
  draftId: string;
  /** What was sent from it. */
  text: string;
}

/**
 * Looks at the box that a message is sent from. What it gives back empties that once the message has arrived, unless
 * something else was written there since.
 */
export function captureWorkspaceDraftCleanup({ draftKey, draftId, text }: Box): () => void {
  const scopeKey = buildDraftWorkspaceAttachmentScopeKey(draftId);
  const look = () => [
    toDraftInputIfReady(getDraftStore().getState().drafts.get(draftKey))?.attachments,
    workspaceDraftSubmissions.getState().setupByDraftId.get(draftId),
    workspaceAttachmentsStore.getState().attachmentsByScope.get(scopeKey),
  ];
  const before = look();
  return () => {
    // Its last letters may have reached the draft only now: the text is compared with what was sent.
    const typed = getDraftStore().getState().getDraftInput(draftKey)?.text ?? "";
    const isAsSent = typed.trim() === text.trim() && look().every((value, index) => value === before[index]);
    if (!isAsSent) return;
    workspaceDraftSubmissions.getState().clearDraftSetup({ draftId });
    workspaceAttachmentsStore.getState().clearWorkspaceAttachments({ scopeKey });
    getDraftStore().getState().clearDraftInput({ draftKey, lifecycle: "sent" });
  };
}
