import { toErrorMessage } from "../../../src/base/error-message.ts";

const sentences: Record<string, string> = {
  ENOENT: "There is no such file or folder.",
  ENOTDIR: "There is no such file or folder.",
  EEXIST: "There is a file or folder with this name already.",
  EACCES: "This host may not do that.",
  EPERM: "This host may not do that.",
};

export function isMissing(error: unknown): boolean {
  return ["ENOENT", "ENOTDIR"].includes((error as NodeJS.ErrnoException).code ?? "");
}

/** What went wrong with a file, for people. */
export function describeFileError(error: unknown): string {
  return sentences[(error as NodeJS.ErrnoException).code ?? ""] ?? toErrorMessage(error);
}
