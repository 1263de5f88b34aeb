/*
 * Reads the draft store and the attachments by scope once each, without subscribing, so the answer
 * holds only for the moment of the call.
 */
import { workspaceAttachmentsStore } from "../workspace-attachments/workspace-attachments-store.ts";
import { buildDraftWorkspaceAttachmentScopeKey } from "../workspace-attachments/scope-key.ts";
import { buildDraftStoreKey } from "../workspace-tabs/draft-keys.ts";
import type { WorkspaceTabTarget } from "../workspace-tabs/workspace-tab-target.ts";
import { EMPTY_DRAFT } from "./draft-record.ts";
import { getDraftStore } from "./draft-store.ts";

/** Whether a tab is for a new agent's first message, and something of that is there. */
export function holdsDraft(serverId: string, target: WorkspaceTabTarget): boolean {
  if (target.kind !== "draft") return false;
  const { draftId } = target;
  const draftKey = buildDraftStoreKey({ serverId, draftId, agentId: "" });
  const { text, attachments } = getDraftStore().getState().getDraftInput(draftKey) ?? EMPTY_DRAFT;
  const { attachmentsByScope } = workspaceAttachmentsStore.getState();
  // The scope's mere presence counts, whatever is stored under it.
  const goesOnFrom = attachmentsByScope.has(buildDraftWorkspaceAttachmentScopeKey(draftId));
  // Spaces and line breaks alone are no text, but one attachment is enough.
  return text.trim() !== "" || attachments.length > 0 || goesOnFrom;
}
