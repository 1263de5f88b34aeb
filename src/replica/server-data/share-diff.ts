import { dequal } from "dequal";
import { isSameList } from "@/base/is-same-list";
import type { CheckoutDiffFile, CheckoutDiffPayload } from "@/protocol/checkout-records";

/** A checkout's diff as the query cache holds it. */
export type CheckoutDiff = Omit<CheckoutDiffPayload, "subscriptionId"> & {
  /** The host no longer tells what changes in it. */
  isFormer?: true;
};

/** The next list with the previous objects for all files that are as they were. The previous list, when all are. */
export function retainDiffFiles(previous: CheckoutDiffFile[], next: CheckoutDiffFile[]): CheckoutDiffFile[] {
  const known = new Map(previous.map((file) => [file.path, file]));
  const files = next.map((file) => {
    const before = known.get(file.path);
    return before && dequal(before, file) ? before : file;
  });
  return isSameList(files, previous) ? previous : files;
}

/** The diff to keep: every push carries all of it, and only what changed is to be drawn anew. */
export function shareCheckoutDiff(previous: CheckoutDiff | undefined, next: CheckoutDiff): CheckoutDiff {
  if (!previous) return next;
  const diff = { ...next, files: retainDiffFiles(previous.files, next.files) };
  return dequal(previous, diff) ? previous : diff;
}

interface CommitFileDiff {
  file: CheckoutDiffFile | null;
}

/** The same for a single file of a commit. */
export function shareCommitFileDiff<Payload extends CommitFileDiff>(
  previous: Payload | undefined,
  next: Payload,
): Payload {
  return previous && dequal(previous.file, next.file) ? previous : next;
}
