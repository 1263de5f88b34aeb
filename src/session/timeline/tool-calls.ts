import { isRecord } from "../../base/is-record.ts";
import { overlay } from "../../base/overlay.ts";
import type { AgentTimelineCursor, ToolCallTimelineItem } from "../../protocol/timeline-items.ts";
import type { ToolCallDetail } from "../../protocol/tool-call-detail.ts";
import {
  type AgentToolCallData,
  extendItem,
  isAgentToolCallItem,
  type ItemOrigin,
  replaceItem,
  type StreamItem,
  type ToolCallItem,
} from "./stream-item.ts";
import { agentToolCallIdentity, streamTimelineItemIdentity } from "./stream-item-id.ts";
import { extractTaskEntriesFromToolCall, normalizeToolName } from "./task-entries.ts";
import { appendTodoList } from "./task-lists.ts";

/** Claude's ways to keep its task list: shown as that list or, where they do not state it whole, not at all. */
const CLAUDE_TASK_TOOLS = ["todowrite", "todo_write", "taskcreate", "taskupdate", "tasklist"];

/** Adds what one report says of a tool call. Reports that only keep a task list update that list. */
export function reduceTimelineToolCall(
  items: StreamItem[],
  provider: string,
  { type: _type, ...call }: ToolCallTimelineItem,
  origin: ItemOrigin,
): StreamItem[] {
  const input = call.detail.type === "unknown" ? call.detail.input : null;
  const entries = extractTaskEntriesFromToolCall(call.name, input);
  if (entries) {
    const tasks = entries.map(({ text, completed }) => ({ text, completed }));
    return appendTodoList(items, provider, tasks, origin);
  }
  if (provider === "claude" && CLAUDE_TASK_TOOLS.includes(normalizeToolName(call.name))) return items;
  return appendAgentToolCall({ state: items, data: { provider, ...call }, ...origin });
}

export function appendAgentToolCall({
  state,
  data,
  ...origin
}: ItemOrigin & { state: StreamItem[]; data: AgentToolCallData }): StreamItem[] {
  const identity = agentToolCallIdentity(data.callId, origin.turnId);
  const held = state.find(
    (item): item is ToolCallItem =>
      isAgentToolCallItem(item) &&
      item.payload.data.callId === data.callId &&
      streamTimelineItemIdentity(item) === identity,
  );
  if (!held) {
    const id = `agent_tool_${identity}`;
    return [...state, { kind: "tool_call", id, ...origin, payload: { source: "agent", data } }];
  }
  const merged = mergeAgentToolCallItem(held, data, origin.timestamp, origin.timelineCursor);
  const isNews = merged.payload.data !== held.payload.data || merged.timelineCursor !== held.timelineCursor;
  return isNews ? replaceItem(state, held, merged) : state;
}

/** Reports can come late and out of order: a call that has ended can still fail, and nothing else. */
export function mergeAgentToolCallItem(
  item: ToolCallItem,
  report: AgentToolCallData,
  timestamp: Date,
  timelineCursor?: AgentTimelineCursor,
): ToolCallItem {
  const held = item.payload.data;
  const metadata = held.metadata && report.metadata ? overlay(held.metadata, report.metadata) : report.metadata;
  const data = overlay(held, {
    ...report,
    ...(metadata && { metadata }),
    detail: mergeToolCallDetail(held.detail, report.detail),
    ...mergeOutcome(held, report),
  });
  return extendItem(item, { timestamp, timelineCursor }, { payload: { source: "agent", data } });
}

function mergeOutcome(held: AgentToolCallData, report: AgentToolCallData) {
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
