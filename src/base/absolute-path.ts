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
