import { expect, test } from "vitest";
import { prepareLocalDaemon } from "../../../tests/local-daemon.ts";

const local = prepareLocalDaemon({ allProviders: false });

test("a host without a demonstration offers no scripts, and agents that play them already go on", async () => {
  const client = await local.connect();
  const { entries } = await client.getProvidersSnapshot();
  expect(entries[0]?.provider).toBe("claude");
  const { providers } = await client.listAvailableProviders();
  expect([...entries, ...providers].map(({ provider }) => provider)).not.toContain("scripted");

  const { id } = await client.createAgent({ provider: "scripted", cwd: local.home });
  await local.restart();
  const next = await local.connect();
  await next.sendAgentMessage(id, "Hello");
  const { agents } = local.daemon.host.world;
  await agents.whenDone(id);
  expect(agents.get(id).timeline.rows.map(({ item }) => item.type)).toContain("assistant_message");
});
