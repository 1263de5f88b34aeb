import { closeSync, openSync } from "node:fs";
import { toErrorMessage } from "../../../../src/base/error-message.ts";

export interface WatchFailure {
  message: string;
  /** The system has no more watches to give. */
  isFull: boolean;
}

const noMoreWatchers =
  "The host's system lets no more programs watch folders. To raise the limit: sudo sysctl fs.inotify.max_user_instances=1024";
const noMoreFiles =
  "The host has as many files open as it may, and watches no more folders. `ulimit -n` says how many that are.";

export function describeWatchFailure(error: unknown): WatchFailure {
  const code = error instanceof Error && "code" in error ? error.code : undefined;
  // Linux has one code for both.
  if (code === "EMFILE") return { message: canOpenFile() ? noMoreWatchers : noMoreFiles, isFull: true };
  return { message: toErrorMessage(error), isFull: code === "ENOSPC" };
}

function canOpenFile(): boolean {
  try {
    closeSync(openSync(import.meta.filename, "r"));
    return true;
  } catch {
    return false;
  }
}
