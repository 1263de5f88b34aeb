import { resolveFilePreviewReadTarget, type FilePreviewReadTarget } from "@/session/file-preview-target";
import { parseFileProtocolUrl, safeDecodeURIComponent } from "../links/file-link-grammar";

export type AssistantImageSourceResolution =
  | { kind: "direct"; uri: string }
  | ({ kind: "file_rpc" } & FilePreviewReadTarget);

/** The path that a file's address means; any other text is a path already. */
export function localFileSourceToPath(source: string): string {
  return parseFileProtocolUrl(source)?.path ?? source;
}

/** Where an image's bytes come from: from the address itself, or from a file of the host. */
export function resolveAssistantImageSource(image: {
  source: string;
  workspaceRoot?: string;
}): AssistantImageSourceResolution | null {
  const source = image.source.trim();
  if (!source) return null;
  if (/^(?:https?|data|blob):/i.test(source)) return { kind: "direct", uri: source };
  const path = /^file:/i.test(source) ? localFileSourceToPath(source) : safeDecodeURIComponent(source);
  const target = resolveFilePreviewReadTarget({ ...image, path });
  if (!target) return null;
  // Images are read unasked, and a host that runs Windows would sign in to any server that a text names.
  const isElsewhere = /^[\\/]{2}/.test(path.trim()) && target.cwd !== image.workspaceRoot?.trim();
  return isElsewhere ? null : { kind: "file_rpc", ...target };
}
