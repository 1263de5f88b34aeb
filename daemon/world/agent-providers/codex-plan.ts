import { spawn } from "node:child_process";
import { homedir } from "node:os";
import { createInterface } from "node:readline";
import { z } from "zod";
import type { ProviderUsage } from "../../../src/protocol/provider-usage.ts";
import { endProcessGroup, endWithDaemon } from "../process-group.ts";
import { findInstalled, readProgramEnvironment, type AgentProgram } from "./agent-program.ts";

/** In milliseconds. It asks its makers, who may be slow. */
const longestAnswer = 20_000;

const WindowSchema = z.object({
  usedPercent: z.number(),
  windowDurationMins: z.number().nullish(),
  /** In seconds since the epoch. */
  resetsAt: z.number().nullish(),
});
const AnswerSchema = z.object({
  result: z
    .object({
      rateLimits: z.object({
        primary: WindowSchema.nullish(),
        secondary: WindowSchema.nullish(),
        credits: z.object({ hasCredits: z.boolean(), unlimited: z.boolean(), balance: z.string().nullish() }).nullish(),
        planType: z.string().nullish(),
      }),
    })
    .optional(),
  error: z.object({ code: z.number(), message: z.string() }).optional(),
});
type Answer = z.infer<typeof AnswerSchema>;
type Limits = NonNullable<Answer["result"]>["rateLimits"];

/** It has no plan but a key, or is too old to know the question. */
const knowsNoPlan = [-32600, -32601];

/**
 * How much of a person's plan is used up, as Codex's own program says: what speaks the Agent Client Protocol for it is another
 * one. Null where that is not installed, or there is no plan. Throws when it can't say.
 */
export async function readCodexPlan({
  env,
}: Pick<AgentProgram, "env">): Promise<Pick<ProviderUsage, "planLabel" | "windows" | "balances"> | null> {
  const program = { command: ["codex", "app-server"], env };
  const { result, error } = findInstalled(program) ? await ask(program) : {};
  if (result) return describeLimits(result.rateLimits);
  if (!error || knowsNoPlan.includes(error.code)) return null;
  throw new Error(error.message);
}

async function ask(program: AgentProgram): Promise<Answer> {
  const [name = "", ...args] = program.command;
  const env = readProgramEnvironment(program);
  const child = spawn(name, args, { cwd: homedir(), env, detached: true, stdio: ["pipe", "pipe", "ignore"] });
  endWithDaemon(child);
  const closed = new Promise((resolve) => child.on("close", resolve).on("error", resolve));
  const timer = setTimeout(() => void endProcessGroup(child, closed), longestAnswer);
  child.stdin.on("error", () => {}); // It has ended, and so has its output.
  const messages = [
    { id: 1, method: "initialize", params: { clientInfo: { name: "ruvak", version: "1" } } },
    { method: "initialized" },
    { id: 2, method: "account/rateLimits/read" },
  ];
  child.stdin.write(messages.map((message) => `${JSON.stringify(message)}\n`).join(""));
  try {
    for await (const line of createInterface({ input: child.stdout })) {
      const message = JSON.parse(line) as { id?: number };
      if (message.id === 2) return AnswerSchema.parse(message);
    }
    throw new Error("Codex has ended before it could say what is left of the plan.");
  } finally {
    clearTimeout(timer);
    await endProcessGroup(child, closed);
  }
}

function describeLimits({ primary, secondary, credits, planType }: Limits) {
  const windows = Object.entries({ primary, secondary }).flatMap(([id, window]) => {
    if (!window) return [];
    const { usedPercent: usedPct, windowDurationMins: minutes, resetsAt } = window;
    const label = minutes ? describeSpan(minutes) : "Limit";
    const time = resetsAt ? new Date(resetsAt * 1000).toISOString() : null;
    return [{ id, label, usedPct, remainingPct: 100 - usedPct, resetsAt: time }];
  });
  const remaining = Number(credits?.balance ?? Number.NaN);
  const hasBalance = credits?.hasCredits && !credits.unlimited && Number.isFinite(remaining);
  return {
    planLabel: planType ? planType.charAt(0).toUpperCase() + planType.slice(1) : null,
    windows,
    balances: hasBalance ? [{ id: "credits", label: "Credits", remaining, unit: "credits" as const }] : [],
  };
}

function describeSpan(minutes: number): string {
  const [count, unit] = minutes < 1440 ? [Math.round(minutes / 60), "hour"] : [Math.round(minutes / 1440), "day"];
  return `${count} ${unit}${count === 1 ? "" : "s"}`;
}
