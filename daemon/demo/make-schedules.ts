import { newId } from "../../src/base/random.ts";
import type { World } from "../world/world.ts";

const day = 24 * 60 * 60 * 1000;

const daily = (hour: number) => ({ type: "cron" as const, expression: `0 ${hour} * * *`, timezone: "UTC" });

/** A schedule of every kind, also of those that the app shows but can't make. `agentId` is for the heartbeat. */
export async function makeSchedules({ agents, schedules }: World, cwd: string, agentId: string): Promise<void> {
  const config = { provider: "scripted", cwd, archiveOnFinish: true, isolation: "worktree" as const };
  const target = { type: "new-agent" as const, config };

  schedules.create({
    name: "Look after the receipts",
    prompt: "Is there anything new in the receipts folder? Name what is missing.",
    cadence: { type: "cron", expression: "0 9 * * 1-5", timezone: "UTC" },
    target,
  });
  schedules.create({
    prompt: "What is not committed yet?",
    cadence: { type: "every", everyMs: 90 * 60 * 1000 },
    target: { ...target, config: { ...config, isolation: "local" } },
  });
  const paused = schedules.create({ prompt: "Read the README, and tidy it up.", cadence: daily(6), target });
  schedules.pause(paused.summary.id);
  schedules.create({
    name: "Count down to the dinner",
    prompt: "How many days are left?",
    cadence: daily(8),
    target,
    expiresAt: new Date(Date.now() - day).toISOString(),
  });
  schedules.create({
    prompt: "Does anything use src/settle.js by now?",
    cadence: daily(7),
    target: { type: "agent", agentId },
  });
  const gone = await agents.create({ id: newId(), config: { provider: "scripted", cwd }, workspaceId: undefined });
  schedules.create({ prompt: "Still there?", cadence: daily(12), target: { type: "agent", agentId: gone.id } });
  await agents.delete(gone.id);
}
