/** Whose composers show an attachment: those of a workspace, or of a folder where the host knows no workspaces. */
export interface WorkspaceAttachmentPlace {
  serverId: string;
  workspaceId?: string | null | undefined;
  cwd: string;
}

const encodePart = (text: string) => encodeURIComponent(text.trim());
const withoutEndingSlashes = (path: string) => (path.trim() === "/" ? "/" : path.trim().replace(/\/+$/, ""));

/** The same text for the same place. Its parts are encoded, so that a ":" stands between them only. */
export function encodePlace({ serverId, workspaceId, cwd }: WorkspaceAttachmentPlace): string {
  const place = workspaceId?.trim()
    ? `workspace=${encodePart(workspaceId)}`
    : `cwd=${encodePart(withoutEndingSlashes(cwd))}`;
  return `server=${encodePart(serverId)}:${place}`;
}

export const buildWorkspaceAttachmentScopeKey = (place: WorkspaceAttachmentPlace): string =>
  `workspace-attachments:${encodePlace(place)}`;

const draftScope = "workspace-attachments:draft=";

/** For the one composer of a draft. Without a draft it is empty, and holds nothing. */
export function buildDraftWorkspaceAttachmentScopeKey(draftId: string | null | undefined): string {
  return draftId?.trim() ? draftScope + encodePart(draftId) : "";
}

/** Undefined for what belongs to no draft alone. */
export function readDraftIdOfScope(scopeKey: string): string | undefined {
  return scopeKey.startsWith(draftScope) ? decodeURIComponent(scopeKey.slice(draftScope.length)) : undefined;
}
