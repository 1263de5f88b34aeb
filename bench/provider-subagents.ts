/*
 * Times one more word for a subagent in a store that knows 100 of them, and in one that knows
 * 10,000. A ratio near 1 means that the others add nothing to its cost.
 */
import { createProviderSubagentStore } from "../src/session/provider-subagents/provider-subagent-store.ts";
import type { Row } from "./row.ts";
import { timeOf } from "./time-of.ts";

function timeToTakeItem(known: number): number {
  const { applyUpdate } = createProviderSubagentStore().getState();
  const say = (subagentId: string, seq: number) =>
    applyUpdate("host", {
      kind: "timeline",
      parentAgentId: "parent",
      subagentId,
      provider: "claude",
      item: { type: "assistant_message", text: "word " },
      timestamp: "2026-01-01T00:00:00Z",
      seq,
      epoch: "e",
    });
  // Makes the others known with one item each, before the clock starts.
  for (let n = 0; n < known; n += 1) say(`${n}`, 1);
  let seq = 1;
  // The number goes up with each run, 2, 3 and so on, so no run repeats an item already taken.
  return timeOf(() => say("0", (seq += 1)), 5);
}

/** What a word of one subagent costs beside others. */
export function providerSubagents(): Row[] {
  const [few, many] = [timeToTakeItem(100), timeToTakeItem(10_000)];
  return [{ name: "a subagent's word: beside 10,000 others over beside 100", figure: many / few, bound: 1.5 }];
}
