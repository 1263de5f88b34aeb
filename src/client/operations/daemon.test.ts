import { afterEach, expect, test, vi } from "vitest";
import { createConnectedClient, createTestClient } from "../../../tests/fakes/daemon-line.ts";
import type { DaemonClient } from "../daemon-client.ts";

afterEach(() => void vi.useRealTimers());

test.each<[needs: string, call: (client: DaemonClient) => Promise<unknown>]>([
  ["read daemon status", (client) => client.getDaemonStatus()],
  ["reload daemon configuration", (client) => client.reloadDaemonConfig()],
  ["use Hub relationship management", (client) => client.getHubStatus()],
  ["install plugin sources", (client) => client.installPluginSource({ source: "s" })],
  ["review plugin updates", (client) => client.previewPluginUpdates()],
])("an older host is not asked to %s", async (needs, call) => {
  const { client, line } = createConnectedClient();
  await expect(call(client)).rejects.toThrow(`Update the host to ${needs}.`);
  expect(line.sent()).toEqual([]);
});

test("what a host can do that has not introduced itself is a matter of the connection", async () => {
  const { client } = createTestClient();
  const calls = [client.getDaemonStatus(), client.fetchProviderSubagentTimeline("parent", "child")];
  for (const call of calls) await expect(call).rejects.toMatchObject({ code: "DAEMON_CONNECTION_LOST" });
});

test("a restart is agreed to by the status that names the request", async () => {
  const { client, line } = createConnectedClient();
  const restart = client.restartServer(undefined, "r");
  const status = { status: "restart_requested", clientId: "device" };
  for (const requestId of ["another", "r"]) line.say({ type: "status", payload: { ...status, requestId } });
  await expect(restart).resolves.toEqual({ ...status, requestId: "r" });
});

test("signing off from notifications does not wait for long", async () => {
  vi.useFakeTimers();
  const { client } = createConnectedClient();
  const signOff = client.unregisterPushToken("token");
  vi.advanceTimersByTime(2000);
  await expect(signOff).rejects.toThrow("Timeout waiting for message (2000ms)");
});

test.each([
  [{ error: null, reasonCode: "no_model" }, "Failed to set voice mode (no_model)"],
  [{ error: "Busy", reasonCode: " " }, "Busy"],
])("voice mode that is refused says why: %o", async (refusal, message) => {
  const { client, line } = createConnectedClient();
  line.answer("set_voice_mode_response", { enabled: false, agentId: null, accepted: false, ...refusal });
  await expect(client.setVoiceMode(true, "a")).rejects.toThrow(new Error(message));
});
