import { expect, test } from "vitest";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

const local = prepareLocalDaemon();

test.each([
  ["a relay", { relay: { enabled: true } }, { relay: { enabled: false } }],
  ["hooks for terminals", { enableTerminalAgentHooks: true }, { enableTerminalAgentHooks: false }],
  [
    "a model for titles",
    { metadataGeneration: { providers: [{ provider: "claude" }] } },
    { metadataGeneration: { providers: [] } },
  ],
])("%s, which this host has no use for, can't be turned on, only off", async (_what, on, off) => {
  const client = await local.connect();
  await expect(client.patchDaemonConfig(on)).rejects.toThrow("This host");
  expect((await client.patchDaemonConfig(off)).config).toMatchObject(off);
});
