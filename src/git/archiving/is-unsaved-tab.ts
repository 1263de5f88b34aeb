import { getPanelInstanceAttributes } from "@/panels/panes/panel-instance-attributes";
import { EMPTY_DRAFT } from "@/session/drafts/draft-record";
import { getDraftStore } from "@/session/drafts/draft-store";
import { buildDraftWorkspaceAttachmentScopeKey } from "@/session/workspace-attachments/scope-key";
import { workspaceAttachmentsStore } from "@/session/workspace-attachments/workspace-attachments-store";
import type { WorkspacePlace } from "@/session/workspace-identity";
import { buildDraftStoreKey } from "@/session/workspace-tabs/draft-keys";
import type { WorkspaceTab } from "@/session/workspace-tabs/workspace-tab";

/**
 * Whether something would be lost with a tab. A first message that is half written counts too, also in a tab that has not
 * been on screen yet.
 */
export function isUnsavedTab(
  place: WorkspacePlace,
  { tabId, target }: Pick<WorkspaceTab, "tabId" | "target">,
): boolean {
  if (getPanelInstanceAttributes({ ...place, tabId }).modified) return true;
  if (target.kind !== "draft") return false;
  const { draftId } = target;
  const draftKey = buildDraftStoreKey({ serverId: place.serverId, draftId, agentId: "" });
  const { text, attachments } = getDraftStore().getState().getDraftInput(draftKey) ?? EMPTY_DRAFT;
  const { attachmentsByScope } = workspaceAttachmentsStore.getState();
  const goesOnFrom = attachmentsByScope.has(buildDraftWorkspaceAttachmentScopeKey(draftId));
  return text.trim() !== "" || attachments.length > 0 || goesOnFrom;
}
