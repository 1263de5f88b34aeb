import { expect, onTestFinished, test } from "vitest";
import type { Faults } from "../../../daemon/faults.ts";
import { prepareLocalDaemon } from "../../../tests/local-daemon.ts";
import { sessionStore } from "../session-store.ts";
import { dispatchComposerAgentMessage } from "./send-message.ts";

const local = prepareLocalDaemon();
const serverId = "host";
const { initializeSession, bumpHistorySyncGeneration, clearSession } = sessionStore.getState();

function cutOnce(): void {
  local.daemon.host.faults = {};
  local.daemon.sessions.drop();
}
function loseRequest(): never {
  cutOnce();
  throw new Error("Never got here");
}

test.each<[string, Faults, boolean]>([
  ["has counts as sent", { beforeAnswer: cutOnce }, true],
  ["never got has failed", { beforeRequest: loseRequest }, false],
])("when the line is cut before the answer, a message that the host %s", async (_, faults, hasArrived) => {
  const client = await local.connect();
  const { id: agentId } = await client.createAgent({ provider: "claude", cwd: local.home });
  initializeSession(serverId, client);
  onTestFinished(() => clearSession(serverId));
  client.subscribeConnectionStatus(({ status }) => {
    if (status === "connected") bumpHistorySyncGeneration(serverId);
  });

  local.daemon.host.faults = faults;
  const message = { client, serverId, agentId, text: "Hello", attachments: [], encodeImages: async () => undefined };
  const isSent = await dispatchComposerAgentMessage(message).then(
    () => true,
    () => false,
  );
  const shown = sessionStore.getState().sessions.get(serverId)!.agentStreamTail.get(agentId);
  expect([isSent, shown!.length]).toEqual([hasArrived, hasArrived ? 1 : 0]);
});
