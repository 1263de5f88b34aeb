/** On any system: from the root, from a drive's root, or from a network share. */
export function isAbsolutePath(path: string): boolean {
  return /^(?:\/|\\\\|[a-z]:[\\/])/i.test(path);
}

/** Below the home of whoever runs the host. */
export function isHomeRelativePath(path: string): boolean {
  return /^~(?:[\\/]|$)/.test(path);
}

/** What a path that was written in `folder` is called elsewhere. */
export function locateFrom(folder: string, path: string): string {
  if (!isAbsolutePath(folder) || isAbsolutePath(path) || isHomeRelativePath(path)) return path;
  return `${withoutTrailingSlashes(folder)}/${path.replace(/^\.(?:\/|$)/, "")}`;
}

/** A pattern would take quadratic time where many slashes are followed by something else. */
export function withoutTrailingSlashes(path: string): string {
  let end = path.length;
  while (path[end - 1] === "/") end -= 1;
  return path.slice(0, end);
}

/** What the path is called from `root`, with slashes. Null for one that lies elsewhere, and for the root itself. */
export function pathBelow(root: string, path: string): string | null {
  const isWindows = /^(?:\\|[a-z]:)/i.test(root);
  // Elsewhere a backslash is part of a name.
  const withSlashes = (text: string) => (isWindows ? text.replaceAll("\\", "/") : text);
  const beginning = `${withoutTrailingSlashes(withSlashes(root))}/`;
  const written = withSlashes(path);
  return written.startsWith(beginning) ? written.slice(beginning.length) || null : null;
}
