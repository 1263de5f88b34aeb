import type { ToolCallDetail } from "@/protocol/tool-call-detail";

/**
 * What a call is about, where its content doesn't say it: the same words mean another thing in another file, and the
 * same command in another folder.
 */
export function readSubject(detail: ToolCallDetail, cwd: string | undefined): string | undefined {
  switch (detail.type) {
    case "shell":
      return detail.cwd === undefined || detail.cwd === cwd ? undefined : `cd ${detail.cwd}`;
    case "read":
    case "write":
    case "edit":
      return detail.filePath;
    case "search":
      return detail.query;
    case "fetch":
      return detail.prompt;
    case "plain_text":
      return detail.label;
    default:
      return undefined;
  }
}

const isWithinName = (character = "") => /[\w./-]/.test(character);

/** Whether a title names the subject, and not only something that begins or ends like it. */
export function isNamedIn(title: string, subject: string): boolean {
  const start = title.indexOf(subject);
  return start >= 0 && !isWithinName(title[start - 1]) && !isWithinName(title[start + subject.length]);
}
