/*
 * Opens a second world on the home of the first and compares an agent's timeline in both: the rows
 * have to come back in each case, the epoch only where no power was lost.
 */
import { mkdtemp, rm, utimes } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { openWorld, type World } from "./world.ts";

// Time 0 makes the mark older than the machine's last start, which `findLastLoss` takes for a
// loss; a mark written during this run is newer.
test.each<[string, boolean, (world: World) => Promise<void>]>([
  ["an orderly end", true, (world) => world.close()],
  ["the end of the daemon alone", true, async () => {}],
  ["a power cut", false, ({ home }) => utimes(join(home, "at-work"), 0, 0)],
])("clients can go on with the timelines that they hold after %s: %s", async (_, isKept, end) => {
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  onTestFinished(() => rm(home, { recursive: true }));
  const options = { home, serverId: "s", speed: Infinity };
  const world = await openWorld(options);
  const config = { provider: "scripted", cwd: home };
  const agent = await world.agents.create({ id: "a", config, workspaceId: undefined });
  agent.record({ type: "assistant_message", text: "Hello" });
  await end(world);
  const next = await openWorld(options);
  const { epoch, rows } = next.agents.get("a").timeline;
  expect(rows).toEqual(agent.timeline.rows);
  expect(epoch === agent.timeline.epoch).toBe(isKept);
  await next.close();
});
