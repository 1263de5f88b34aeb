import { z } from "zod";
import { isWorkspaceFileComposerAttachment, type WorkspaceFileAttachment } from "./workspace-file-attachment.ts";

/** Under which a file of a workspace is dragged from one part of the app to a composer. */
export const WORKSPACE_FILE_DRAG_MIME = "application/x-ruvak-workspace-file+json";

const filled = z.string().min(1);
const PayloadSchema = z.object({
  version: z.literal(1),
  serverId: filled,
  workspaceId: filled,
  attachment: z.custom<WorkspaceFileAttachment>(isWorkspaceFileComposerAttachment),
});
export type WorkspaceFileDragPayload = z.infer<typeof PayloadSchema>;

export function serializeWorkspaceFileDragPayload(payload: WorkspaceFileDragPayload): string {
  return JSON.stringify(payload);
}

/** Null for what another page, or another version, has put there. */
export function parseWorkspaceFileDragPayload(text: string): WorkspaceFileDragPayload | null {
  try {
    return PayloadSchema.parse(JSON.parse(text));
  } catch {
    return null;
  }
}

/** Only its own workspace knows the file. */
export function resolveWorkspaceFileDrop({
  payload,
  serverId,
  workspaceId,
}: {
  payload: WorkspaceFileDragPayload;
  serverId: string;
  workspaceId: string;
}): WorkspaceFileAttachment | null {
  return payload.serverId === serverId && payload.workspaceId === workspaceId ? payload.attachment : null;
}
