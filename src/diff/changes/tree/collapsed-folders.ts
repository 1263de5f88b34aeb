/** Folds an open folder, and opens a folded one. Those within it stay as they were. */
export function toggleFolder(collapsed: readonly string[], dirPath: string): string[] {
  return collapsed.includes(dirPath) ? collapsed.filter((path) => path !== dirPath) : [...collapsed, dirPath];
}

/** Folds a folder and all within it. */
export function collapseFolderDeep(
  collapsed: readonly string[],
  dirPath: string,
  folders: readonly string[],
): string[] {
  const within = folders.filter((path) => path.startsWith(`${dirPath}/`));
  return [...new Set([...collapsed, dirPath, ...within])];
}
