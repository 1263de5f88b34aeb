import type { ToolCallDetail } from "@/protocol/tool-call-detail";

/** Commands that only look at the file they name last. */
const VIEWERS = new Set(
  "cat bat less more head tail wc nl tac od xxd file stat column md5 md5sum sha1sum sha256sum shasum".split(" "),
);

/** The file that a call's row offers to open, as the agent wrote it. */
export function extractToolCallFilePath(detail: ToolCallDetail | undefined): string | null {
  switch (detail?.type) {
    case "read":
    case "edit":
    case "write":
      return detail.filePath || null;
    case "shell":
      return findViewedFile(detail.command);
    default:
      return null;
  }
}

function findViewedFile(command: string): string | null {
  if (/[|<>&;`$()]/.test(command)) return null;
  const words = command.trim().split(/\s+/);
  const file = words.at(-1)!;
  if (words.length < 2 || !VIEWERS.has(words[0]!) || file.startsWith("-")) return null;
  // Of more words, those before the file must be an option, or an option and its value.
  const isOnlyFile = words.length === 2 || words.at(-2)!.startsWith("-") || /^-[a-z]$/i.test(words.at(-3)!);
  return isOnlyFile ? file : null;
}
