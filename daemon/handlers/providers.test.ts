import { expect, test, vi } from "vitest";
import type { SessionOutboundMessage } from "../../src/protocol/session-messages.ts";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

const local = prepareLocalDaemon();

test("providers are looked at first, and known a little later", async () => {
  const client = await local.connect();
  const updates = vi.fn<(message: SessionOutboundMessage) => void>();
  const events = client.observeEvents(["providers_snapshot_update"]);
  events.subscribe({ snapshot() {}, update: updates });
  await events.ready;
  const first = await client.getProvidersSnapshot();
  expect(first.entries.map(({ status }) => status)).toEqual(first.entries.map(() => "loading"));
  await vi.waitFor(() => expect(updates).toHaveBeenCalled());
  const claude = expect.objectContaining({ provider: "claude", status: "ready", enabled: true });
  expect(updates.mock.lastCall?.[0]).toMatchObject({ payload: { entries: expect.arrayContaining([claude]) } });

  const { snapshotHash } = await client.requestProvidersSnapshot();
  expect(await client.requestProvidersSnapshot({ ifNoneMatch: snapshotHash })).toMatchObject({ notModified: true });
});

test("a change of the configuration touches only what it gives, reaches everyone, and stays", async () => {
  const client = await local.connect();
  const updates = vi.fn<(message: SessionOutboundMessage) => void>();
  const events = client.observeEvents(["status.daemon_config_changed"]);
  events.subscribe({ snapshot() {}, update: updates });
  await events.ready;
  const additionalModels = [{ id: "mine", label: "Mine" }];
  const [, { config }] = await Promise.all([
    client.patchDaemonConfig({ providers: { claude: { additionalModels } }, appendSystemPrompt: "Be kind." }),
    client.patchDaemonConfig({ providers: { claude: { enabled: false } } }),
  ]);
  expect(config).toMatchObject({
    providers: { claude: { additionalModels, enabled: false } },
    appendSystemPrompt: "Be kind.",
  });
  expect(updates.mock.lastCall?.[0]).toMatchObject({ payload: { config } });
  const [claude] = (await client.getProvidersSnapshot()).entries;
  expect(claude).toMatchObject({
    enabled: false,
    models: expect.arrayContaining([expect.objectContaining({ id: "mine" })]),
  });
  await local.restart();
  expect(local.daemon.host.world.config.value).toEqual(config);
});
