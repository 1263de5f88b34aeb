import { newId } from "../../src/base/random.ts";
import { PastPace } from "../world/agents/pace.ts";
import type { World } from "../world/world.ts";

const minute = 60 * 1000;
const day = 24 * 60 * minute;
/** Each session lasts so long. */
const length = 12 * minute;
const atOnce = 50;

const wishes = [
  "Rename",
  "Test",
  "Simplify",
  "Explain",
  "Speed up",
  "Document",
  "Undo the change to",
  "Find out who needs",
  "Fix",
  "Write a note about",
  "Try another way for",
];
const things = [
  "the split of the bill",
  "the tip",
  "the receipts folder",
  "settle.js",
  "the dinner on Friday",
  "the rounding of cents",
  "the parser for receipts",
  "the table of debts",
  "the README",
  "what Theo left open",
  "the name of the command",
  "the euro sign",
  "the order of the guests",
];

const pick = <Value>(values: readonly Value[], index: number) => values[index % values.length]!;

/** Sessions that people are done with, over the last 40 days. They are written down, not played: there can be thousands. */
export async function makePastSessions(world: World, workspaceId: string, count: number): Promise<void> {
  const now = Date.now() - 3 * 60 * minute;
  for (let first = 0; first < count; first += atOnce) {
    const batch = Array.from({ length: Math.min(atOnce, count - first) }, (_, index) => first + index);
    await Promise.all(
      batch.map((index) => makeSession(world, workspaceId, index, new Date(now - (index * 40 * day) / count))),
    );
  }
}

async function makeSession(world: World, workspaceId: string, index: number, end: Date): Promise<void> {
  const cwd = world.workspaces.get(workspaceId).directory;
  const text = `${pick(wishes, index)} ${pick(things, index)}`;
  const start = new Date(end.getTime() - length);
  const wanted = { id: newId(), config: { provider: "scripted", cwd, title: text }, workspaceId };
  const agent = await world.agents.create(wanted, new PastPace(start));
  const turnId = newId();
  agent.timeline.append(
    {
      item: { type: "user_message", text: `${text}, please.`, messageId: newId() },
      turnId,
      timestamp: start.toISOString(),
    },
    {
      item: { type: "assistant_message", text: "That is done.", messageId: newId() },
      turnId,
      timestamp: end.toISOString(),
    },
  );
  agent.pace = new PastPace(end);
  agent.change({ lastUserMessageAt: start.toISOString(), archivedAt: end.toISOString() });
  agent.pace = world.pace;
}
