import type { Diff, ToolCallUpdate, ToolKind } from "@agentclientprotocol/sdk";
import type { ToolCallTimelineItem } from "../../../src/protocol/timeline-items.ts";
import type { ToolCallDetail } from "../../../src/protocol/tool-call-detail.ts";
import type { AgentTerminal } from "./agent-terminal.ts";
import { describeCallContent } from "./describe-content.ts";
import { keepChange, keepEnd, keepStart } from "./shorten-text.ts";

export type FindTerminal = (id: string) => AgentTerminal | undefined;

const names: Record<ToolKind, string> = {
  read: "Read",
  edit: "Edit",
  delete: "Delete",
  move: "Move",
  search: "Search",
  execute: "Shell",
  think: "Think",
  fetch: "Fetch",
  switch_mode: "Switch mode",
  other: "Tool",
};

/** A call as the app shows it: one item, or one for each file that it changes. */
export function describeToolCall(call: ToolCallUpdate, findTerminal: FindTerminal): ToolCallTimelineItem[] {
  const { toolCallId, kind, name } = call;
  const diffs = (call.content ?? []).filter((part) => part.type === "diff");
  const details = diffs.length > 0 ? diffs.map(describeDiff) : [describeDetail(call, findTerminal)];
  return details.map((detail, index) => ({
    type: "tool_call",
    callId: index === 0 ? toolCallId : `${toolCallId}/${index + 1}`,
    name: (kind && kind !== "other" ? undefined : name) ?? names[kind ?? "other"],
    detail,
    ...describeOutcome(call),
  }));
}

function describeOutcome({ status, content }: ToolCallUpdate) {
  if (status !== "failed") return { status: status === "completed" ? status : ("running" as const), error: null };
  return { status, error: keepEnd(describeCallContent(content ?? [])) || "The tool failed." };
}

function describeDiff({ path: filePath, oldText, newText }: Diff): ToolCallDetail {
  if (typeof oldText !== "string") return { type: "write", filePath, content: keepStart(newText) };
  return { type: "edit", filePath, ...keepChange(oldText, newText) };
}

function describeDetail(call: ToolCallUpdate, findTerminal: FindTerminal): ToolCallDetail {
  const { kind, content, locations, rawInput } = call;
  const title = call.title ?? "";
  const text = describeCallContent(content ?? []) || undefined;
  const place = locations?.[0];
  const terminal = content?.flatMap((part) => (part.type === "terminal" ? findTerminal(part.terminalId) : []))[0];
  if (terminal) return describeTerminal(terminal);
  if (kind === "execute") {
    const command = readText(rawInput, "command", "cmd") ?? title.replaceAll("`", "");
    return { type: "shell", command, output: text && keepEnd(text) };
  }
  if (kind === "read" && place) {
    return { type: "read", filePath: place.path, content: text && keepStart(text), offset: place.line ?? undefined };
  }
  if (kind === "edit" && place) return { type: "edit", filePath: place.path };
  if (kind === "search") {
    const query = readText(rawInput, "query", "pattern") ?? title;
    return { type: "search", query, content: text && keepStart(text) };
  }
  if (kind === "fetch") {
    return { type: "fetch", url: readText(rawInput, "url") ?? title, result: text && keepStart(text) };
  }
  return {
    type: "plain_text",
    label: title,
    text: text && keepEnd(text),
    icon: kind === "think" ? "brain" : undefined,
  };
}

function describeTerminal(terminal: AgentTerminal): ToolCallDetail {
  const { output, exitStatus } = terminal.read();
  const { command, cwd } = terminal;
  return { type: "shell", command, cwd, output: keepEnd(output), exitCode: exitStatus?.exitCode ?? null };
}

/** What a tool was given has no fixed form, but these names are usual. */
function readText(input: unknown, ...keys: string[]): string | undefined {
  if (typeof input !== "object" || input === null) return undefined;
  const values = Object.entries(input).filter(([key]) => keys.includes(key));
  for (const [, value] of values) {
    if (typeof value === "string") return value;
    if (Array.isArray(value)) return value.join(" ");
  }
  return undefined;
}
