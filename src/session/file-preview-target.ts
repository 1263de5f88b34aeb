/*
 * Decides from which directory the host reads a file, and leaves the path itself as written.
 * Home-relative paths come first, then the workspace root, then the root of the path's own file
 * system.
 */
import { isAbsolutePath, isHomeRelativePath, withoutTrailingSlashes } from "@/base/absolute-path";

/** What the host is asked to read: the path as it was written, seen from the directory. */
export interface FilePreviewReadTarget {
  cwd: string;
  path: string;
}

function normalizeForCompare(path: string): string {
  const slashed = path.replaceAll("\\", "/");
  // Slashes alone may be stripped to nothing, so they fall back to "/", while an empty path stays
  // empty and matches no root.
  const bare = withoutTrailingSlashes(slashed) || (slashed && "/");
  return bare.replace(/^[a-z]:/, (drive) => drive.toUpperCase());
}

function isPathWithinRoot(path: string, root: string): boolean {
  const [inner, outer] = [normalizeForCompare(path), normalizeForCompare(root)];
  if (!inner || !outer) return false;
  // The added slash keeps "/repository/a" out of "/repo".
  return inner === outer || inner.startsWith(outer === "/" ? "/" : `${outer}/`);
}

function getFileSystemRoot(path: string): string | null {
  if (path.startsWith("/")) return "/";
  if (/^[a-z]:/i.test(path)) return `${path.slice(0, 2)}/`;
  // For a network path such as \\host\share\dir this gives \\host\share.
  return /^\\\\[^\\]+\\[^\\]+/.exec(path)?.[0] ?? null;
}

/** Null for a path that can't be resolved. */
export function resolveFilePreviewReadTarget(file: {
  path: string;
  workspaceRoot?: string;
}): FilePreviewReadTarget | null {
  const { path, workspaceRoot: root = "" } = file;
  if (!path) return null;
  if (isHomeRelativePath(path)) return { cwd: "~", path };
  const isInRoot = isAbsolutePath(root) && (!isAbsolutePath(path) || isPathWithinRoot(path, root));
  if (isInRoot) return { cwd: root, path };
  const cwd = isAbsolutePath(path) ? getFileSystemRoot(path) : null;
  return cwd ? { cwd, path } : null;
}
