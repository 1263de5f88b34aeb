import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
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

  const statusOf = (id: string) => local.daemon.host.world.providers.get(id).status;
  expect(["fails-at-first", "loads-for-ever"].map(statusOf)).toEqual(["error", "loading"]);
  await client.refreshProvidersSnapshot({ providers: ["fails-at-first"] });
  expect(statusOf("fails-at-first")).toBe("ready");

  const { snapshotHash } = await client.requestProvidersSnapshot();
  expect(await client.requestProvidersSnapshot({ ifNoneMatch: snapshotHash })).toMatchObject({ notModified: true });
});

test("a change of the configuration touches only what it gives, reaches everyone, and stays", async () => {
  const client = await local.connect();
  const updates = vi.fn<(message: SessionOutboundMessage) => void>();
  const events = client.observeEvents(["status.daemon_config_changed"]);
  events.subscribe({ snapshot() {}, update: updates });
  await events.ready;
  const additionalModels = ["mine", "swift"].map((id) => ({ id, label: id }));
  const [, { config }] = await Promise.all([
    client.patchDaemonConfig({ providers: { claude: { additionalModels } }, appendSystemPrompt: "Be kind." }),
    client.patchDaemonConfig({ providers: { claude: { enabled: false } } }),
  ]);
  expect(config).toMatchObject({
    providers: { claude: { additionalModels, enabled: false } },
    appendSystemPrompt: "Be kind.",
  });
  expect(updates.mock.lastCall?.[0]).toMatchObject({ payload: { config } });
  const { entries } = await client.getProvidersSnapshot();
  const claude = entries.find(({ provider }) => provider === "claude");
  expect(claude?.enabled).toBe(false);
  const isAdded = ({ id }: { id: string }) => additionalModels.some((model) => model.id === id);
  expect(claude?.models?.filter(isAdded)).toMatchObject([{ id: "swift", label: "Swift" }, { id: "mine" }]);
  await expect(client.createAgent({ provider: "claude", cwd: local.home })).rejects.toThrow("Claude is switched off");
  await local.restart();
  expect(local.daemon.host.world.config.value).toEqual(config);
});

test("a program says what its agents can be made with before there is one, and at a refresh what has changed", async () => {
  const client = await local.connect();
  const program = join(import.meta.dirname, "../../tests/small-agent/small-agent.ts");
  const start = (...flags: string[]) =>
    client.patchDaemonConfig({
      providers: { fresh: { extends: "acp", command: [process.execPath, program, ...flags] } },
    });
  const find = async () => (await client.getProvidersSnapshot()).entries.find(({ provider }) => provider === "fresh");
  await start();
  const modes = expect.arrayContaining([expect.objectContaining({ id: "ask" })]);
  await vi.waitFor(async () => expect(await find()).toMatchObject({ status: "ready", modes }));
  await start("--login");
  await client.refreshProvidersSnapshot({ providers: ["fresh"] });
  expect(await find()).toMatchObject({ status: "error", error: expect.stringContaining("log in first") });
});

test("a provider's program is looked for, and asked for its version only for a diagnosis", async () => {
  const client = await local.connect();
  const command = [process.execPath, "--acp"];
  const env = { SECRET: "hidden" };
  await client.patchDaemonConfig({
    providers: {
      here: { extends: "acp", command, env },
      gone: { extends: "acp", command: ["no-such-agent"] },
      odd: {},
    },
  });
  const { providers } = await client.listAvailableProviders();
  const added = providers.filter(({ provider }) => ["here", "gone", "odd"].includes(provider));
  expect(added.map(({ available }) => available)).toEqual([true, false, false]);
  const { diagnostic } = await client.getProviderDiagnostic("here");
  expect(diagnostic).toContain(`Version: ${process.version}\nExit code: 0`);
  expect(diagnostic).not.toContain("hidden");
});

test("a provider that is added is looked at in every folder that somebody follows", async () => {
  const client = await local.connect();
  const folders = [undefined, "/somewhere"];
  const statusIn = async (cwd: string | undefined) =>
    (await client.getProvidersSnapshot({ cwd })).entries.find(({ provider }) => provider === "new")?.status;
  await Promise.all(folders.map(statusIn));
  await client.patchDaemonConfig({ providers: { new: { extends: "acp", command: [process.execPath] } } });
  await vi.waitFor(async () => expect(await Promise.all(folders.map(statusIn))).toEqual(["ready", "ready"]));
});

test("a program's commands are told from its person's skills, and only scripts have those of scripts", async () => {
  const client = await local.connect();
  const command = { description: "", argumentHint: "", kind: "command" as const };
  const commands = ["compact", "tidy"].map((name) => ({ name, ...command }));
  await client.patchDaemonConfig({ providers: { skilled: { extends: "acp", command: ["no-such-agent"] } } });
  local.daemon.host.world.providers.offers.learn("skilled", { commands });
  const cwd = join(local.home, "work");
  await mkdir(join(cwd, ".claude/skills/tidy"), { recursive: true });
  await writeFile(join(cwd, ".claude/skills/tidy/SKILL.md"), "Tidy up.");
  const list = async (provider: string) => (await client.listCommands("", { draftConfig: { provider, cwd } })).commands;
  expect((await list("skilled")).map(({ kind }) => kind)).toEqual(["command", "skill"]);
  expect(await list("removed")).toEqual([]);
});

test("a provider stands where the host's configuration has it", async () => {
  const client = await local.connect();
  await client.patchDaemonConfig({ providers: { codex: { order: 2 }, pi: { order: 1 } } });
  const { entries } = await client.getProvidersSnapshot();
  expect(entries.slice(0, 2).map(({ provider }) => provider)).toEqual(["pi", "codex"]);
});
