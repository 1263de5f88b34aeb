import { expect, test } from "vitest";
import { HeardPlay } from "./heard-play.ts";

// HEARD_SEED=7 HEARD_PLAYS=500 npm test -- bench/live-play
const firstSeed = Number(process.env["HEARD_SEED"] ?? 1);
const plays = Number(process.env["HEARD_PLAYS"] ?? 2);
const atOnce = 4;

test("what stands in a conversation as said is what the agent has heard, once each and in order", async () => {
  const seeds = Array.from({ length: plays }, (_, index) => firstSeed + index);
  const faults: string[] = [];
  const playNext = async (): Promise<void> => {
    for (let seed = seeds.shift(); seed !== undefined; seed = seeds.shift()) {
      const play = await HeardPlay.prepare(seed);
      const found = await play.run(20).catch((error: Error) => [String(error.stack)]);
      await play.close();
      if (found.length > 0) faults.push(`Seed ${seed}:`, ...play.steps, play.daemonLog, ...found);
    }
  };
  await Promise.all(Array.from({ length: atOnce }, playNext));
  expect(faults.join("\n")).toBe("");
}, 1_800_000);
