import { readFile, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

const local = prepareLocalDaemon();

test("a relay that this host doesn't know can't be turned on, only off, and nothing is set that it does nothing by", async () => {
  const client = await local.connect();
  await expect(client.patchDaemonConfig({ trustedProxies: true })).rejects.toThrow("does nothing by");
  await expect(client.patchDaemonConfig({ relay: { enabled: true } })).rejects.toThrow("This host");
  const off = { relay: { enabled: false } };
  expect((await client.patchDaemonConfig(off)).config).toMatchObject(off);
});

test("a reload names only those changes by which this host does anything", async () => {
  const client = await local.connect();
  const { config } = await client.getDaemonConfig();
  const changes = { appendSystemPrompt: "Be brief.", trustedProxies: true, catalogRefreshTimeoutMs: 5, unknown: 1 };
  await writeFile(join(local.home, "config.json"), JSON.stringify({ ...config, ...changes }));
  expect((await client.reloadDaemonConfig()).appliedPaths).toEqual(["appendSystemPrompt"]);
});

test("neither a restart nor an update begins while nothing can be made out in the configuration, which stays as it is", async () => {
  const client = await local.connect();
  const [end, update] = [vi.fn<() => void>(), vi.fn<() => Promise<string>>()];
  Object.assign(local.daemon.host, { end, update });
  const file = join(local.home, "config.json");
  const written = '{ "appendSystemPrompt": "Be brief.",, }';
  await writeFile(file, written);
  onTestFinished(() => rm(file));
  const refusal = "config.json is damaged. Mend or remove it.";
  await expect(client.restartServer()).rejects.toThrow(refusal);
  expect(await client.updateDaemon()).toMatchObject({ success: false, error: expect.stringContaining(refusal) });
  expect([end.mock.calls, update.mock.calls, await readFile(file, "utf8")]).toEqual([[], [], written]);
});

test("a host agrees to a restart only when its successor can start", async () => {
  const client = await local.connect();
  const end = vi.fn<() => void>();
  const prepareRestart = vi.fn<() => Promise<void>>().mockRejectedValueOnce(new Error("No space is left."));
  Object.assign(local.daemon.host, { end, prepareRestart });
  await expect(client.restartServer()).rejects.toThrow("No space is left.");
  expect(end).not.toHaveBeenCalled();
  prepareRestart.mockResolvedValueOnce();
  await client.restartServer();
  await vi.waitFor(() => expect(end).toHaveBeenCalledWith("restart"));
});
