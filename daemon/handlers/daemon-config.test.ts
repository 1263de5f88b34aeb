import { expect, test } from "vitest";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

const local = prepareLocalDaemon();

test("a relay that this host doesn't know can't be turned on, only off", async () => {
  const client = await local.connect();
  await expect(client.patchDaemonConfig({ relay: { enabled: true } })).rejects.toThrow("This host");
  const off = { relay: { enabled: false } };
  expect((await client.patchDaemonConfig(off)).config).toMatchObject(off);
});
