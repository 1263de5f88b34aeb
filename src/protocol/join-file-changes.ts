import type { CheckoutDiffFile } from "./checkout-records.ts";

/**
 * One entry for each path. Where a file has become a link, or a link a file, git tells of it twice: as deleted, and as new.
 */
export function joinFileChanges(files: CheckoutDiffFile[]): CheckoutDiffFile[] {
  const byPath = new Map<string, CheckoutDiffFile>();
  for (const file of files) {
    const other = byPath.get(file.path);
    byPath.set(file.path, other ? joinChanges(other, file) : file);
  }
  return byPath.size === files.length ? files : [...byPath.values()];
}

function joinChanges(one: CheckoutDiffFile, other: CheckoutDiffFile): CheckoutDiffFile {
  const hunks = [...one.hunks, ...other.hunks];
  return {
    ...one,
    isNew: one.isNew && other.isNew,
    isDeleted: one.isDeleted && other.isDeleted,
    additions: one.additions + other.additions,
    deletions: one.deletions + other.deletions,
    hunks,
    contentId: other.contentId,
    // One of the two may have no lines to show, such as a picture. Those of the other are shown all the same.
    status: hunks.length > 0 ? "ok" : one.status,
  };
}
