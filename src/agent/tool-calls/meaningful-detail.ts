import type { ToolCallDetail } from "@/protocol/tool-call-detail";
import { isToolCallRunning, type ToolCallStatus } from "./tool-call-status";

/** Whether a JSON value says anything: null, blanks and what holds only such does not. */
export function isMeaningfulValue(value: unknown): boolean {
  if (value === null || value === undefined) return false;
  if (typeof value === "string") return value.trim() !== "";
  return typeof value === "object" ? Object.values(value).some(isMeaningfulValue) : true;
}

/** Whether there is anything to show of what the call did. */
export function hasMeaningfulToolCallDetail(detail: ToolCallDetail | undefined): boolean {
  switch (detail?.type) {
    case undefined:
      return false;
    case "shell":
      return true;
    case "read":
    case "write":
      return Boolean(detail.filePath || detail.content);
    case "edit":
      return Boolean(detail.filePath || detail.unifiedDiff || detail.oldString || detail.newString);
    case "search":
      return Boolean(
        detail.query.trim() ||
        detail.content ||
        detail.filePaths?.length ||
        detail.webResults?.length ||
        detail.annotations?.length,
      );
    case "fetch":
      return Boolean(detail.url || detail.result || detail.codeText);
    case "worktree_setup":
      return Boolean(detail.branchName || detail.worktreePath || detail.log);
    case "sub_agent":
      return Boolean(detail.subAgentType || detail.description || detail.log);
    case "plain_text":
      return Boolean(detail.label || detail.text);
    case "plan":
      return detail.text.trim() !== "";
    case "unknown":
      return isMeaningfulValue(detail.input) || isMeaningfulValue(detail.output);
  }
}

interface PendingInput {
  detail: ToolCallDetail | undefined;
  status: ToolCallStatus;
  error: unknown;
}

/** Whether the call runs and has yet to say what it does. */
export function isPendingToolCallDetail({ detail, status, error }: PendingInput): boolean {
  return isToolCallRunning(status) && (error ?? null) === null && !hasMeaningfulToolCallDetail(detail);
}
