import { generateMessageId } from "../timeline/message-id.ts";

/** The draft of the screen that makes workspaces. */
export const NEW_WORKSPACE_DRAFT_KEY = "new-workspace";
const ownNewWorkspaceDraft = `${NEW_WORKSPACE_DRAFT_KEY}:draft:`;

/** Also the id of the tab that the draft is written in. */
export function generateDraftId(): string {
  return `draft_${generateMessageId()}`;
}

export function buildNewWorkspaceDraftKey(draftId?: string | null): string {
  const id = draftId?.trim();
  return id ? ownNewWorkspaceDraft + id : NEW_WORKSPACE_DRAFT_KEY;
}

/** Empty for the draft that belongs to the screen itself. */
export function readDraftIdOfNewWorkspace(draftKey: string): string {
  return draftKey.startsWith(ownNewWorkspaceDraft) ? draftKey.slice(ownNewWorkspaceDraft.length) : "";
}

/** Earlier versions kept a draft for each place that a workspace was made from. */
export function isLegacyNewWorkspaceDraftKey(key: string): boolean {
  return key.startsWith(`${NEW_WORKSPACE_DRAFT_KEY}:`) && !key.startsWith(ownNewWorkspaceDraft);
}

/**
 * The key under which a message is kept while it is written. A draft's id is preferred, since a draft may not have an
 * agent yet.
 */
export function buildDraftStoreKey(owner: { serverId: string; draftId?: string | null; agentId: string }): string {
  const serverId = owner.serverId.trim();
  const draftId = owner.draftId?.trim();
  return draftId ? `draft:${serverId}:${draftId}` : `agent:${serverId}:${owner.agentId.trim()}`;
}
