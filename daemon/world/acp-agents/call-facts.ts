import type { ToolCallUpdate } from "@agentclientprotocol/sdk";
import { z } from "zod";
import { isRecord } from "../../../src/base/is-record.ts";
import type { TodoEntry } from "../../../src/protocol/timeline-items.ts";
import { writeCommandLine } from "../agent-providers/agent-program.ts";
import { describeCallContent } from "./describe-content.ts";

// What agents give their tools, and get from them, has no fixed form. These names are usual.

function readText(record: unknown, ...keys: string[]): string | undefined {
  if (!isRecord(record)) return undefined;
  return keys.map((key) => record[key]).find((value) => typeof value === "string");
}

/** One of the texts that a tool was given. */
export const readInput = ({ rawInput }: ToolCallUpdate, ...keys: string[]) => readText(rawInput, ...keys);

/** The plan for which the agent wants its person's yes, so that it can leave its planning mode. */
export const readPlan = (call: ToolCallUpdate) => (call.kind === "switch_mode" ? readInput(call, "plan") : undefined);

const TaskSchema = z.object({
  description: z.string(),
  prompt: z.string(),
  subagent_type: z.string().optional(),
});
/** What another agent is sent off to do, inside of this one. */
export type Task = z.infer<typeof TaskSchema>;
export const readTask = ({ rawInput }: ToolCallUpdate): Task | undefined => TaskSchema.safeParse(rawInput).data;

/** All that a tool was given: where that is one text, without the name that the tool has for it. */
export function readPlainInput({ rawInput }: ToolCallUpdate): unknown {
  if (!isRecord(rawInput)) return rawInput ?? undefined;
  const [only, ...others] = Object.values(rawInput);
  return others.length === 0 && (only === undefined || typeof only === "string") ? only : rawInput;
}

const shells = /^((\/usr(\/local)?|\/opt\/homebrew)?\/bin\/)?(ba|da|z|k)?sh$/;
const TextsSchema = z.array(z.string());

/** As a person would type it: without the shell that the agent has read it. */
export function readCommand(call: ToolCallUpdate): string | undefined {
  const { command, args } = isRecord(call.rawInput) ? call.rawInput : {};
  const line = readInput(call, "command", "cmd");
  const { data: given = [] } = TextsSchema.safeParse(args);
  if (line !== undefined) return given.length > 0 ? `${line} ${writeCommandLine(given)}` : line;
  const { data: parts } = TextsSchema.safeParse(command);
  if (!parts) return undefined;
  const [program = "", flag = "", script, ...others] = parts;
  const isScript = shells.test(program) && /^-l?c$/.test(flag) && others.length === 0;
  return isScript && script !== undefined ? script : writeCommandLine(parts);
}

/** What came out of the tool. Some agents tell it in words, others only as data. */
export function readOutput({ content, rawOutput }: ToolCallUpdate): string {
  if (typeof rawOutput === "string") return describeCallContent(content ?? []) || rawOutput;
  const output = readText(rawOutput, "formatted_output", "aggregated_output", "output", "error", "stdout");
  return describeCallContent(content ?? []) || (output ?? "");
}

const numberIn = (record: unknown, ...keys: string[]): number | undefined =>
  isRecord(record) ? keys.map((key) => record[key]).find((value) => typeof value === "number") : undefined;

/** How the tool's command ended, where the agent tells. */
export function readExitCode({ rawOutput }: ToolCallUpdate): number | undefined {
  const names = ["exit_code", "exitCode", "exit"];
  return numberIn(rawOutput, ...names) ?? (isRecord(rawOutput) ? numberIn(rawOutput["metadata"], ...names) : undefined);
}

const TodoSchema = z.object({
  content: z.string(),
  status: z.enum(["pending", "in_progress", "completed", "cancelled", "canceled"]).catch("pending"),
});
const TodosSchema = z.object({ todos: z.array(TodoSchema).min(1) });

/** The list of tasks that some agents keep by a tool, without those that were given up. */
export function readTodos({ rawInput, kind }: ToolCallUpdate): TodoEntry[] | undefined {
  if (kind && kind !== "other" && kind !== "think") return undefined;
  const { data } = TodosSchema.safeParse(rawInput);
  return data?.todos.flatMap(({ content: text, status }) =>
    status === "cancelled" || status === "canceled" ? [] : { text, status, completed: status === "completed" },
  );
}
