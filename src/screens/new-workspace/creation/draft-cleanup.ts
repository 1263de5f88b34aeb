import { toDraftInputIfReady } from "@/session/drafts/draft-record";
import { getDraftStore } from "@/session/drafts/draft-store";
import { workspaceDraftSubmissions } from "@/session/create-flow/draft-submission-store";
import { buildDraftWorkspaceAttachmentScopeKey } from "@/session/workspace-attachments/scope-key";
import { workspaceAttachmentsStore } from "@/session/workspace-attachments/workspace-attachments-store";
import { readDraftIdOfNewWorkspace } from "@/session/workspace-tabs/draft-keys";

interface Box {
  draftKey: string;
  /** What was sent from it. */
  text: string;
}

/** What the draft in the box goes on from, if it does: an earlier conversation, and what that agent ran on. */
function readContext(draftKey: string) {
  const draftId = readDraftIdOfNewWorkspace(draftKey);
  const scopeKey = buildDraftWorkspaceAttachmentScopeKey(draftId);
  const setup = workspaceDraftSubmissions.getState().setupByDraftId.get(draftId);
  return {
    draftId,
    scopeKey,
    setup,
    attachments: workspaceAttachmentsStore.getState().attachmentsByScope.get(scopeKey),
  };
}

/** To be called when the earlier conversation went with the message. */
export function forgetDraftContext(draftKey: string): void {
  const { draftId, scopeKey } = readContext(draftKey);
  workspaceDraftSubmissions.getState().clearDraftSetup({ draftId });
  workspaceAttachmentsStore.getState().clearWorkspaceAttachments({ scopeKey });
}

/**
 * Looks at the box that a message is sent from. What it gives back empties that once the message has arrived, unless
 * something else was written there since.
 */
export function captureWorkspaceDraftCleanup({ draftKey, text }: Box): () => void {
  const look = () => {
    const { setup, attachments } = readContext(draftKey);
    return [toDraftInputIfReady(getDraftStore().getState().drafts.get(draftKey))?.attachments, setup, attachments];
  };
  const before = look();
  return () => {
    // The last letters may have reached the draft only now, so the text itself is compared with what was sent.
    const typed = getDraftStore().getState().getDraftInput(draftKey)?.text ?? "";
    const isAsSent = typed.trim() === text.trim() && look().every((value, index) => value === before[index]);
    if (!isAsSent) return;
    forgetDraftContext(draftKey);
    getDraftStore().getState().clearDraftInput({ draftKey, lifecycle: "sent" });
  };
}
