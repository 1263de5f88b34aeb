import type { Diff, ToolCallUpdate, ToolKind } from "@agentclientprotocol/sdk";
import type { ToolCallTimelineItem } from "../../../src/protocol/timeline-items.ts";
import type { ToolCallDetail } from "../../../src/protocol/tool-call-detail.ts";
import type { AgentTerminal } from "./agent-terminal.ts";
import { readCommand, readExitCode, readInput, readOutput, readPlainInput, readPlan, readTask } from "./call-facts.ts";
import { keepChange, keepEnd, keepOutput, keepStart, writeChange } from "./shorten-text.ts";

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

/** Agents write the name of one of the host's own tools in their own ways. The app knows it in this one. */
function findOwnTool({ title }: ToolCallUpdate): string | undefined {
  const [, name] = /^(?:Tool: )?(?:mcp__)?ruvak(?:__|[_/.])(\w+)$/.exec(title ?? "") ?? [];
  return name && `mcp__ruvak__${name}`;
}

/** A call as the app shows it: one item, or one for each file that it changes. */
export function describeToolCall(call: ToolCallUpdate, findTerminal: FindTerminal): ToolCallTimelineItem[] {
  const { toolCallId, kind, name, status } = call;
  const diffs = (call.content ?? []).filter((part) => part.type === "diff");
  const details = diffs.length > 0 ? diffs.map(describeDiff) : [describeDetail(call, findTerminal)];
  return details.map((detail, index) => ({
    type: "tool_call",
    callId: index === 0 ? toolCallId : `${toolCallId}/${index + 1}`,
    name: findOwnTool(call) ?? (kind && kind !== "other" ? undefined : name) ?? names[kind ?? "other"],
    detail,
    ...(detail.type === "plan" && { metadata: { approved: status === "completed" } }),
    ...describeOutcome(call, detail),
  }));
}

/**
 * A call that a person has to allow. Whatever its agent has told of it is there: what the person can't read here would
 * be done without their knowledge.
 */
export function describeRequest(call: ToolCallUpdate, findTerminal: FindTerminal): ToolCallTimelineItem {
  const items = describeToolCall(call, findTerminal);
  const item = items[0]!;
  if (items.length > 1) return { ...item, detail: joinChanges(call) };
  const { detail } = item;
  if (detail.type === "write" || (detail.type === "edit" && detail.newString !== undefined)) return item;
  if (readCommand(call) !== undefined) return { ...item, detail: describeCommand(call) };
  const input = readPlainInput(call);
  return input === undefined ? item : { ...item, detail: { type: "unknown", input, output: null } };
}

/** The changes of several files as one, each below its file's path. */
function joinChanges({ content }: ToolCallUpdate): ToolCallDetail {
  const parts = (content ?? []).flatMap((part) =>
    part.type === "diff" ? [`@@ ${part.path}`, ...writeChange(part.oldText ?? "", part.newText)].join("\n") : [],
  );
  // A removed and an added line right before the next "@@" can look like the lines that name a file, which are left out
  // when the diff is shown. The empty line prevents that.
  return { type: "edit", filePath: "", unifiedDiff: parts.join("\n \n") };
}

/** A command that has failed is a failed call, also for agents that say it went well as soon as it has ended. */
function describeOutcome(call: ToolCallUpdate, detail: ToolCallDetail) {
  const { status } = call;
  if (status !== "failed" && status !== "completed") return { status: "running" as const, error: null };
  const exitCode = detail.type === "shell" ? detail.exitCode : readExitCode(call);
  const hasFailed = status === "failed" || (detail.type === "shell" && Boolean(exitCode));
  if (!hasFailed) return { status: "completed" as const, error: null };
  const reason = exitCode ? `The command ended with exit code ${exitCode}.` : "The tool failed.";
  // What a command has written stands in its detail, and is not said twice.
  const isSaid = detail.type === "shell" && detail.output;
  return { status: "failed" as const, error: (!isSaid && keepOutput(readOutput(call))) || reason };
}

function describeDiff({ path: filePath, oldText, newText }: Diff): ToolCallDetail {
  if (!oldText) return { type: "write", filePath, content: keepStart(newText) };
  return { type: "edit", filePath, ...keepChange(oldText, newText) };
}

function describeDetail(call: ToolCallUpdate, findTerminal: FindTerminal): ToolCallDetail {
  const { kind, content, locations, status } = call;
  const title = call.title ?? "";
  const plan = readPlan(call);
  if (plan) return { type: "plan", text: keepStart(plan) };
  const task = kind === "think" ? readTask(call) : undefined;
  // What a failed tool says is its error.
  const text = (status !== "failed" && readOutput(call)) || undefined;
  if (task) {
    const { subagent_type: subAgentType, description } = task;
    return { type: "sub_agent", ...(subAgentType && { subAgentType }), description, log: text ? keepEnd(text) : "" };
  }
  const place = locations?.[0];
  const terminal = content?.flatMap((part) => (part.type === "terminal" ? findTerminal(part.terminalId) : []))[0];
  if (terminal) return describeTerminal(terminal);
  if (kind === "execute") return describeCommand(call);
  if (kind === "read" && place) {
    return { type: "read", filePath: place.path, content: text && keepStart(text), offset: place.line ?? undefined };
  }
  if (kind === "edit" && place) return describeEdit(call, place.path);
  if (kind === "search") {
    const query = readInput(call, "query", "pattern") ?? title;
    return { type: "search", query, content: text && keepStart(text) };
  }
  if (kind === "fetch") {
    return { type: "fetch", url: readInput(call, "url") ?? title, result: text && keepStart(text) };
  }
  return {
    type: "plain_text",
    label: findOwnTool(call) ? readInput(call, "title", "url") : title,
    text: text && keepEnd(text),
    icon: kind === "think" ? "brain" : undefined,
  };
}

/** For agents that tell of an edit only what they gave their tool. */
function describeEdit(call: ToolCallUpdate, filePath: string): ToolCallDetail {
  const newString = readInput(call, "newString", "new_string");
  const content = readInput(call, "content");
  if (newString !== undefined) {
    return { type: "edit", filePath, ...keepChange(readInput(call, "oldString", "old_string") ?? "", newString) };
  }
  return content === undefined ? { type: "edit", filePath } : { type: "write", filePath, content: keepStart(content) };
}

function describeCommand(call: ToolCallUpdate): ToolCallDetail {
  const command = readCommand(call) ?? (call.title ?? "").replaceAll("`", "");
  const exitCode = readExitCode(call);
  // One that has failed without an exit code was never run: what it says is why.
  const output = call.status === "failed" && exitCode === undefined ? "" : keepOutput(readOutput(call));
  return { type: "shell", command, cwd: readInput(call, "cwd"), output: output || undefined, exitCode };
}

function describeTerminal(terminal: AgentTerminal): ToolCallDetail {
  const { output, exitStatus } = terminal.read();
  const { command, cwd } = terminal;
  return { type: "shell", command, cwd, output: keepOutput(output), exitCode: exitStatus?.exitCode ?? null };
}
