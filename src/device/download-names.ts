/** The name as one that a folder can hold, whatever the host has sent: one part of a path, and no way out of it. */
export function sanitizeDownloadFileName(fileName: string): string {
  // oxlint-disable-next-line no-control-regex -- they are what is to go
  const name = fileName.replaceAll(/[\u0000-\u001f\u007f-\u009f]/g, "").trim();
  if (["", ".", ".."].includes(name)) return "download";
  return name.replaceAll(/[\\/:*?"<>|]+/g, "_");
}

/** The extension has its dot. A dot at the start makes none. */
export function splitFileName(fileName: string): { base: string; extension: string } {
  const dot = fileName.lastIndexOf(".");
  if (dot <= 0) return { base: fileName, extension: "" };
  return { base: fileName.slice(0, dot), extension: fileName.slice(dot) };
}

/** The name itself, or the first one with a number that is free. */
export function findFreeFileName(fileName: string, isTaken: (name: string) => boolean): string {
  const { base, extension } = splitFileName(fileName);
  let name = fileName;
  for (let number = 1; isTaken(name); number += 1) name = `${base} (${number})${extension}`;
  return name;
}
