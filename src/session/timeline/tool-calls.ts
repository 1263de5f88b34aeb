import { isRecord } from "../../base/is-record.ts";
import { overlay } from "../../base/overlay.ts";
import type { ToolCallTimelineItem } from "../../protocol/timeline-items.ts";
import type { ToolCallDetail } from "../../protocol/tool-call-detail.ts";
import { extractTaskEntriesFromToolCall, normalizeToolName, type TaskEntry } from "./task-entries.ts";

/** Claude's ways to keep its task list: shown as that list or, where they do not state it whole, not at all. */
const CLAUDE_TASK_TOOLS = ["todowrite", "todo_write", "taskcreate", "taskupdate", "tasklist"];

/** What a call that keeps a task list says of it. "hidden": nothing that could be shown. Null: it is another call. */
export function readTaskListCall(
  provider: string,
  { name, detail }: ToolCallTimelineItem,
): TaskEntry[] | "hidden" | null {
  const entries = extractTaskEntriesFromToolCall(name, detail.type === "unknown" ? detail.input : null);
  if (entries) return entries;
  return provider === "claude" && CLAUDE_TASK_TOOLS.includes(normalizeToolName(name)) ? "hidden" : null;
}

/** Reports can come late and out of order: a call that has ended can still fail, and nothing else. */
export function mergeToolCallReports(held: ToolCallTimelineItem, report: ToolCallTimelineItem): ToolCallTimelineItem {
  const metadata = held.metadata && report.metadata ? overlay(held.metadata, report.metadata) : report.metadata;
  const told = {
    ...report,
    ...(metadata && { metadata }),
    detail: mergeToolCallDetail(held.detail, report.detail),
    ...mergeOutcome(held, report),
  };
  return overlay<ToolCallTimelineItem>(held, told);
}

function mergeOutcome(held: ToolCallTimelineItem, report: ToolCallTimelineItem) {
  if (held.status === "failed" || report.status === "failed") {
    return { status: "failed" as const, error: report.error ?? held.error ?? { message: "Tool call failed" } };
  }
  return { status: held.status === "running" ? report.status : held.status, error: null };
}

/** Keeps the richer detail: many a last report tells only how the call ended. */
export function mergeToolCallDetail(current: ToolCallDetail, incoming: ToolCallDetail): ToolCallDetail {
  if (current.type !== incoming.type) return incoming.type === "unknown" ? current : incoming;
  if (current.type !== "unknown" || incoming.type !== "unknown") return overlay(current, incoming);
  return overlay(current, {
    input: mergeRawValue(current.input, incoming.input),
    output: mergeRawValue(current.output, incoming.output),
  });
}

const isFilledRecord = (value: unknown) => isRecord(value) && Object.keys(value).length > 0;

function mergeRawValue(current: unknown, incoming: unknown): unknown {
  return incoming === null || (isFilledRecord(current) && !isFilledRecord(incoming)) ? current : incoming;
}
