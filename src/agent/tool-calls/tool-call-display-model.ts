import { cutAccents } from "@/base/cut-accents";
import type { ToolCallDetail } from "@/protocol/tool-call-detail";
import type { AgentToolCallData } from "@/session/timeline/stream-item";
import { toSentence } from "./name-words";
import { isRuvakToolName, normalizeToolName, ravAvivaToolLeafName } from "./tool-name";

/** More than fits into any line. To lay out a command of megabytes for it would hold a page for many seconds. */
const LONGEST_SUMMARY = 1000;

export interface ToolCallDisplayInput {
  name: string;
  status: AgentToolCallData["status"];
  error: unknown;
  detail: ToolCallDetail;
  metadata?: Record<string, unknown>;
  /** The agent's working directory. */
  cwd?: string;
}

/** A call in a line; texts that would be empty are left out. */
export interface ToolCallDisplayModel {
  displayName: string;
  summary?: string;
  errorText?: string;
}

interface NameAndSummary {
  displayName?: string;
  summary?: string;
}

export function buildToolCallDisplayModel(input: ToolCallDisplayInput): ToolCallDisplayModel {
  const byDetail = describeDetail(input.detail, input.cwd);
  const byName = describeKnownTool(input);
  const summary = byName.summary ?? byDetail.summary;
  const errorText = input.status === "failed" ? formatError(input.error) : "";
  return {
    displayName: byName.displayName ?? byDetail.displayName ?? humanizeToolName(input.name),
    ...(summary && { summary: cutAccents(summary.slice(0, LONGEST_SUMMARY)) }),
    ...(errorText && { errorText }),
  };
}

function describeDetail(detail: ToolCallDetail, cwd: string | undefined): NameAndSummary {
  switch (detail.type) {
    case "shell":
      return { displayName: "Shell", summary: detail.command };
    case "read":
      return { displayName: "Read", summary: stripCwdPrefix(detail.filePath, cwd) };
    case "edit":
      return { displayName: "Edit", summary: stripCwdPrefix(detail.filePath, cwd) };
    case "write":
      return { displayName: "Write", summary: stripCwdPrefix(detail.filePath, cwd) };
    case "search":
      return { displayName: "Search", summary: detail.query };
    case "fetch":
      return { displayName: "Fetch", summary: detail.url };
    case "worktree_setup":
      return { displayName: "Worktree setup", summary: detail.branchName };
    case "sub_agent":
      return { displayName: detail.subAgentType || "Task", summary: detail.description };
    case "plain_text":
      return { summary: detail.label };
    case "plan":
      return { displayName: "Plan" };
    case "unknown":
      return {};
  }
}

/** Tools whose name says more than what is known of the call. */
function describeKnownTool({ name, detail, metadata }: ToolCallDisplayInput): NameAndSummary {
  const toolName = normalizeToolName(name);
  if (toolName === "terminal")
    return { displayName: "Terminal", summary: (detail.type === "plain_text" && detail.label) || undefined };
  if (detail.type !== "unknown") return {};
  if (toolName === "thinking") return { displayName: "Thinking" };
  if (toolName !== "task") return {};
  const activity = metadata?.["subAgentActivity"];
  return { displayName: "Task", summary: typeof activity === "string" && activity ? activity : undefined };
}

/** `read_file` as "Read file". A name that says where its tool comes from stays as it is, but for the daemon's own. */
function humanizeToolName(name: string): string {
  const trimmed = name.trim();
  if (!trimmed) return name;
  const ownName = isRuvakToolName(trimmed) && ravAvivaToolLeafName(trimmed);
  if (ownName) return humanizeToolName(ownName);
  return /[:./]|__/.test(trimmed) ? trimmed : toSentence(trimmed);
}

function formatError(error: unknown): string {
  if (error === null || error === undefined) return "";
  if (typeof error === "string") return error;
  if (typeof error === "object" && "content" in error && typeof error.content === "string") return error.content;
  return formatJson(error);
}

/** JSON to read. What JSON can't say is shown as text. */
export function formatJson(value: unknown): string {
  try {
    return JSON.stringify(value, null, 2) ?? String(value);
  } catch {
    return String(value);
  }
}

/** The path as seen from the working directory; one that lies elsewhere stays as it is. */
export function stripCwdPrefix(path: string, cwd: string | undefined): string {
  if (!path || !cwd) return path;
  const file = path.replaceAll("\\", "/");
  let folder = cwd.replaceAll("\\", "/");
  while (folder.endsWith("/")) folder = folder.slice(0, -1);
  if (file === folder) return ".";
  return file.startsWith(`${folder}/`) ? file.slice(folder.length + 1) : path;
}
