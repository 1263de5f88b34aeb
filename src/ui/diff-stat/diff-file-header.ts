import type { CheckoutDiffFile } from "@/protocol/checkout-records";

// What all headers above a file's changes have in common, painted ones and real ones.

/** The header's last row is a line. */
export const DIFF_FILE_HEADER_HEIGHT = 30;
/** Texts and icon stand in the middle of this. */
export const DIFF_FILE_HEADER_CONTENT_HEIGHT = 28;
/** Before the file's name. */
export const DIFF_FILE_HEADER_LEFT = 12;
/** After the icon. */
export const DIFF_FILE_HEADER_RIGHT = 8;
export const DIFF_FILE_HEADER_ICON_SIZE = 14;
/** Between the file's name and its directory. */
export const DIFF_FILE_HEADER_TEXT_GAP = 4;

interface HeaderTextWidths {
  available: number;
  nameWidth: number;
  directoryWidth: number;
}

/** The directory gets what the name leaves. */
export function allocateDiffHeaderTextWidths({ available, nameWidth, directoryWidth }: HeaderTextWidths) {
  const space = Math.max(0, available);
  const name = Math.min(Math.max(0, nameWidth), space);
  const rest = Math.max(0, space - name - DIFF_FILE_HEADER_TEXT_GAP);
  return { name, directory: Math.min(Math.max(0, directoryWidth), rest) };
}

export function fileNameForPath(path: string): string {
  return path.slice(path.lastIndexOf("/") + 1);
}

/** Goes right after the file's name, with a space before it. */
export function directorySuffix(path: string): string {
  return path.includes("/") ? ` ${path.slice(0, path.lastIndexOf("/"))}` : "";
}

export function diffFileChangeKind({
  isNew,
  isDeleted,
}: Pick<CheckoutDiffFile, "isNew" | "isDeleted">): "added" | "deleted" | "modified" {
  if (isNew) return "added";
  return isDeleted ? "deleted" : "modified";
}
