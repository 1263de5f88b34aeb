import { expect, test, vi } from "vitest";
import { createMemoryStore } from "../../../tests/fakes/memory-store";
import { createReplicaRowStore } from "./create-replica-row-store";
import { ReplicaCache } from "./replica-cache";

vi.mock("@/device/key-value-store", () => ({ keyValueStore: createMemoryStore() }));

function start() {
  const cache = new ReplicaCache(createReplicaRowStore());
  cache.setHosts(["host"]);
  return cache;
}

test("a phone still has yesterday's timeline when no host answers", async () => {
  const timestamp = new Date("2026-01-01T00:00:00Z");
  const items = [{ kind: "thought" as const, id: "1", timestamp, text: "Soup", status: "ready" as const }];
  const yesterday = start();
  yesterday.commitTimeline("host", "a", { agentId: "a", items, range: null, hasOlder: false });
  await yesterday.flush();
  expect(await start().readTimeline("host", "a")).toMatchObject({ items });
});
