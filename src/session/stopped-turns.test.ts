/*
 * Marks turns in one store, flushes it, and reads them back through a second store on the same
 * storage.
 */
import { expect, test } from "vitest";
import { createMemoryStore } from "../../tests/fakes/memory-store";
import { createStoppedTurnsStore, isTurnStopped, markTurnStopped } from "./stopped-turns";

const turn = (turnId: string) => ({ serverId: "s", agentId: "a", turnId });

test("the next start still knows which turns were stopped, of the latest ones", async () => {
  const storage = createMemoryStore();
  const turns = createStoppedTurnsStore(storage);
  // These are 301 marks, of which 200 are kept: turn 0 drops out, and 301 is never marked.
  for (let n = 0; n <= 300; n += 1) markTurnStopped(turn(`${n}`), turns);
  await turns.kept.flush();

  const later = createStoppedTurnsStore(storage);
  await later.kept.ready;
  const isStopped = (turnId: string) => isTurnStopped(later.getState(), turn(turnId));
  expect(["300", "299", "0", "301"].map(isStopped)).toEqual([true, true, false, false]);
});
