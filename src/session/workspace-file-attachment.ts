import { UserComposerAttachmentSchema, type UserComposerAttachment } from "./composer-attachment.ts";

export type WorkspaceFileAttachment = Extract<UserComposerAttachment, { kind: "workspace_file" }>;

const withoutDot = (path: string) => path.trim().replace(/^\.\//, "");

/** The whole file, unless some lines of it are chosen. */
export function createWorkspaceFileAttachment({
  path,
  selection = { kind: "whole_file" },
}: Pick<WorkspaceFileAttachment, "path"> & Partial<WorkspaceFileAttachment>): WorkspaceFileAttachment {
  return { kind: "workspace_file", path: withoutDot(path), selection };
}

/** The same for the same part of the same file. */
export function getWorkspaceFileAttachmentKey({ path, selection }: WorkspaceFileAttachment): string {
  const lines = selection.kind === "line_range" ? `:${selection.startLine}-${selection.endLine}` : "";
  return `${withoutDot(path)}:${selection.kind}${lines}`;
}

/** The same list when it has this part of the file already. */
export function appendWorkspaceFileAttachment(
  attachments: readonly UserComposerAttachment[],
  added: WorkspaceFileAttachment,
): readonly UserComposerAttachment[] {
  const key = getWorkspaceFileAttachmentKey(added);
  const isThere = attachments.some((it) => it.kind === "workspace_file" && getWorkspaceFileAttachmentKey(it) === key);
  return isThere ? attachments : [...attachments, createWorkspaceFileAttachment(added)];
}

/** For what comes from outside, such as a drop. */
export function isWorkspaceFileComposerAttachment(value: unknown): value is WorkspaceFileAttachment {
  const { data } = UserComposerAttachmentSchema.safeParse(value);
  if (data?.kind !== "workspace_file" || !data.path.trim()) return false;
  return data.selection.kind === "whole_file" || data.selection.startLine <= data.selection.endLine;
}

export function getWorkspaceFileAttachmentSubtitle({ path, selection }: WorkspaceFileAttachment): string {
  return selection.kind === "line_range" ? `${path} · ${selection.startLine}-${selection.endLine}` : path;
}
