import { isAbsolutePath, isHomeRelativePath, withoutTrailingSlashes } from "@/base/absolute-path";
import { parseFileProtocolUrl, safeDecodeURIComponent } from "../links/file-link-grammar";

/** What the host is asked to read: the path as it was written, seen from the directory. */
export interface FilePreviewReadTarget {
  cwd: string;
  path: string;
}

export type AssistantImageSourceResolution =
  | { kind: "direct"; uri: string }
  | ({ kind: "file_rpc" } & FilePreviewReadTarget);

function normalizeForCompare(path: string): string {
  const slashed = path.replaceAll("\\", "/");
  const bare = withoutTrailingSlashes(slashed) || (slashed && "/");
  return bare.replace(/^[a-z]:/, (drive) => drive.toUpperCase());
}

function isPathWithinRoot(path: string, root: string): boolean {
  const [inner, outer] = [normalizeForCompare(path), normalizeForCompare(root)];
  if (!inner || !outer) return false;
  return inner === outer || inner.startsWith(outer === "/" ? "/" : `${outer}/`);
}

function getFileSystemRoot(path: string): string | null {
  if (path.startsWith("/")) return "/";
  if (/^[a-z]:/i.test(path)) return `${path.slice(0, 2)}/`;
  return /^\\\\[^\\]+\\[^\\]+/.exec(path)?.[0] ?? null;
}

/** Null for a path that nobody can place. */
export function resolveFilePreviewReadTarget(file: {
  path: string;
  workspaceRoot?: string;
}): FilePreviewReadTarget | null {
  const path = file.path.trim();
  const root = file.workspaceRoot?.trim() ?? "";
  if (!path) return null;
  if (isHomeRelativePath(path)) return { cwd: "~", path };
  const isInRoot = isAbsolutePath(root) && (!isAbsolutePath(path) || isPathWithinRoot(path, root));
  if (isInRoot) return { cwd: root, path };
  const cwd = isAbsolutePath(path) ? getFileSystemRoot(path) : null;
  return cwd ? { cwd, path } : null;
}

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
  return target && { kind: "file_rpc", ...target };
}
