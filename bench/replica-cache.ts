/*
 * Plays 10 seconds of five streaming agents against a replica cache, on mocked timers, and counts
 * writes and JSON conversions. The store below the cache only counts what it is given, so nothing
 * of a real one is measured.
 */
import { mock } from "node:test";
import { ReplicaCache } from "@/replica/cache/replica-cache";
import { blankRowStore } from "./blank-row-store.ts";
import { createTimelineRecord } from "../tests/fakes/timeline-record.ts";
import type { Row } from "./row.ts";

const seconds = 10;
const framesPerSecond = 60;
const agents = 5;

const record = createTimelineRecord([{ type: "assistant_message", text: "word" }]);

/** Lets what the last timers began come to an end. */
const settled = () => new Promise(setImmediate);

/** Agents stream: each is committed with every frame, while others' timelines are opened. */
async function measure(): Promise<Row[]> {
  let writes = 0;
  let written = 0;
  const cache = new ReplicaCache({
    ...blankRowStore,
    // One call is one write, however many rows it brings.
    apply: async ({ upserts }) => {
      writes += 1;
      written += upserts.length;
    },
  });
  cache.setHosts(["host"]);

  // Watches JSON.stringify without changing what it does.
  const conversions = mock.method(JSON, "stringify");
  // Only setTimeout is mocked. The setImmediate that settled waits for stays real, or the loop
  // would hang.
  mock.timers.enable({ apis: ["setTimeout"] });
  for (let frame = 0; frame < seconds * framesPerSecond; frame += 1) {
    for (let id = 0; id < agents; id += 1)
      cache.commitTimeline("host", `${id}`, { agentId: `${id}`, record, hasOlder: false });
    if (frame % 20 === 0) await cache.readTimeline("host", "another");
    mock.timers.tick(1000 / framesPerSecond);
    // What the timers began has to end before the next frame commits.
    await settled();
  }
  mock.timers.reset();
  conversions.mock.restore();
  return [
    { name: "replica cache: writes a second while 5 agents stream", figure: writes / seconds, bound: 1 },
    {
      name: "replica cache: JSON conversions for each row written",
      figure: conversions.mock.callCount() / written,
      bound: 1,
    },
  ];
}

/**
 * A promise of the rows: measuring begins as the module loads.
 */
export const rows = measure();
