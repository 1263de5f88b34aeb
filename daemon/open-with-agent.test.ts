import { mkdir } from "node:fs/promises";
import { join } from "node:path";
import { expect, test } from "vitest";
import { prepareLocalDaemon } from "../tests/local-daemon.ts";
import { openWithAgent } from "./open-with-agent.ts";

const local = prepareLocalDaemon({ allProviders: false });
const program = join(import.meta.dirname, "../tests/small-agent/small-agent.ts");

test("an agent waits in the folder under its program's name, and is called after its first message", async () => {
  const { world } = local.daemon.host;
  const folder = join(local.home, "work");
  await mkdir(folder);
  const open = () => openWithAgent(world, folder, `${process.execPath} ${program}`);
  const agent = await open();
  expect(agent?.snapshot).toMatchObject({ title: "Small-agent", cwd: folder });
  expect(await open()).toBe(agent);
  const modes = [{ id: "plan", label: "Plan" }];
  world.providers.offers.learn(agent!.snapshot.provider, { modes });
  expect(agent!.snapshot.availableModes).toEqual(modes);
  await agent!.prompt({ text: "Hello there" });
  expect(agent!.snapshot.title).toBe("Hello there");
});

test("a command that the host knows already gets no second provider", async () => {
  const { config } = local.daemon.host.world;
  const before = config.value.providers;
  await openWithAgent(local.daemon.host.world, local.home, "opencode acp");
  expect(config.value.providers).toEqual(before);
});
