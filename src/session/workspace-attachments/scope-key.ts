/** Whose composers show an attachment: those of a workspace, or of a folder where the host knows no workspaces. */
export interface WorkspaceAttachmentPlace {
  serverId: string;
  workspaceId?: string | null | undefined;
  cwd: string;
}

const encodePart = (text: string) => encodeURIComponent(text.trim());
const withoutEndingSlashes = (path: string) => (path.trim() === "/" ? "/" : path.trim().replace(/\/+$/, ""));

export function buildWorkspaceAttachmentScopeKey({ serverId, workspaceId, cwd }: WorkspaceAttachmentPlace): string {
  const place = workspaceId?.trim()
    ? `workspace=${encodePart(workspaceId)}`
    : `cwd=${encodePart(withoutEndingSlashes(cwd))}`;
  return `workspace-attachments:server=${encodePart(serverId)}:${place}`;
}

const draftScope = "workspace-attachments:draft=";

/** For the one composer of a draft. Without a draft it is empty, and holds nothing. */
export function buildDraftWorkspaceAttachmentScopeKey(draftId: string | null | undefined): string {
  return draftId?.trim() ? draftScope + encodePart(draftId) : "";
}

/** Undefined for what belongs to no draft alone. */
export function readDraftIdOfScope(scopeKey: string): string | undefined {
  return scopeKey.startsWith(draftScope) ? decodeURIComponent(scopeKey.slice(draftScope.length)) : undefined;
}
