/** The last part of a path of any system. */
export function getFileNameFromPath(path: string): string {
  return path.split(/[\\/]/).findLast(Boolean) ?? path;
}

/** What kind of file it is, in a word that fits on a tile: "PDF". Nothing where the name does not tell. */
export function getFileTypeLabel(fileName: string): string | undefined {
  const [, extension] = /[^.]\.([a-z\d]{1,8})$/i.exec(fileName) ?? [];
  return extension?.toUpperCase();
}
