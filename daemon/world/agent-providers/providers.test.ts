import { expect, test } from "vitest";
import { prepareLocalDaemon } from "../../../tests/local-daemon.ts";

const local = prepareLocalDaemon({ allProviders: false });

test("a host without a demonstration offers no scripts, and agents that play them already go on", async () => {
  const client = await local.connect();
  const { world } = local.daemon.host;
  const listOffered = async () => {
    const { entries } = await client.getProvidersSnapshot();
    const { providers } = await client.listAvailableProviders();
    expect(providers.map(({ provider }) => provider).toSorted()).toEqual(
      entries.map(({ provider }) => provider).toSorted(),
    );
    return entries.map(({ provider }) => provider);
  };
  const real = await listOffered();
  expect(real).toContain("claude");
  expect(real).not.toContain("scripted");

  const { id } = await client.createAgent({ provider: "scripted", cwd: local.home });
  await local.restart();
  const next = await local.connect();
  await next.sendAgentMessage(id, "Hello");
  const agent = local.daemon.host.world.agents.get(id);
  await local.daemon.host.world.agents.whenDone(id);
  expect(agent.timeline.rows.some(({ item }) => item.type === "assistant_message")).toBe(true);

  world.providers.isDemoProject = () => false;
  expect(world.providers.snapshot().entries.map(({ provider }) => provider)).toEqual([...real, "scripted"]);
});
