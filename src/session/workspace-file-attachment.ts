import { dequal } from "dequal";
import type { UserComposerAttachment } from "./composer-attachment.ts";

export type WorkspaceFileAttachment = Extract<UserComposerAttachment, { kind: "workspace_file" }>;

/** The same list when it has this part of the file already. */
export function appendWorkspaceFile(
  attachments: readonly UserComposerAttachment[],
  { path, ...file }: WorkspaceFileAttachment,
): readonly UserComposerAttachment[] {
  const added = { ...file, path: path.trim().replace(/^\.\//, "") };
  return attachments.some((attachment) => dequal(attachment, added)) ? attachments : [...attachments, added];
}
