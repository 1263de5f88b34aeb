import type { ToolCallDetail } from "../../../src/protocol/tool-call-detail.ts";

/** What a tool was used on, in one line. */
export function describeCall(detail: ToolCallDetail): string {
  switch (detail.type) {
    case "shell":
      return detail.command;
    case "read":
    case "edit":
    case "write":
      return detail.filePath;
    case "search":
      return detail.query;
    case "fetch":
      return detail.url;
    case "sub_agent":
      return detail.description ?? "";
    case "worktree_setup":
      return detail.branchName;
    case "plain_text":
      return detail.label ?? detail.text ?? "";
    case "plan":
      return detail.text.split("\n")[0] ?? "";
    case "unknown":
      return JSON.stringify(detail.input);
  }
}
