import type { ToolCallUpdate } from "@agentclientprotocol/sdk";
import { z } from "zod";
import { TodoEntrySchema, type TodoEntry } from "../../../src/protocol/timeline-items.ts";
import { writeCommandLine } from "../agent-providers/agent-program.ts";
import { describeCallContent } from "./describe-content.ts";

// What agents give their tools, and get from them, has no fixed form. These names are usual.

const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === "object" && value !== null;

function readText(record: unknown, ...keys: string[]): string | undefined {
  if (!isRecord(record)) return undefined;
  return keys.map((key) => record[key]).find((value) => typeof value === "string");
}

/** One of the texts that a tool was given. */
export const readInput = ({ rawInput }: ToolCallUpdate, ...keys: string[]) => readText(rawInput, ...keys);

const shells = /(^|\/)(ba|da|z|k)?sh$/;

/** As a person would type it: without the shell that the agent has read it. */
export function readCommand(call: ToolCallUpdate): string | undefined {
  const line = readInput(call, "command", "cmd");
  if (line !== undefined) return line;
  const command = isRecord(call.rawInput) ? call.rawInput["command"] : undefined;
  const parts = z.array(z.string()).safeParse(command).data;
  if (!parts) return undefined;
  const [program = "", flag = "", script] = parts;
  return shells.test(program) && /^-l?c$/.test(flag) && script !== undefined ? script : writeCommandLine(parts);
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

const TodosSchema = z.object({
  todos: z.array(z.object({ content: z.string(), status: TodoEntrySchema.shape.status.catch("pending") })).min(1),
});

/** The list of tasks that some agents keep by a tool. */
export function readTodos({ rawInput, kind }: ToolCallUpdate): TodoEntry[] | undefined {
  if (kind && kind !== "other" && kind !== "think") return undefined;
  const { data } = TodosSchema.safeParse(rawInput);
  return data?.todos.map(({ content: text, status }) => ({ text, status, completed: status === "completed" }));
}
