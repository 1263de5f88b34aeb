/*
 * Runs the search for a draft's agent against a local daemon, once for each way of echoing a
 * prompt.
 */
import { expect, test } from "vitest";
import { prepareLocalDaemon } from "../../../tests/local-daemon.ts";
import { findAgentToldFirst } from "./legacy-find-agent.ts";

const local = prepareLocalDaemon();

test.each([undefined, "message id", "text"] as const)(
  "an older host has made the agent that was told this first (how it echoes a prompt: %s)",
  async (promptEcho) => {
    // For undefined, promptEcho is left out and the host's own setting stands.
    Object.assign(local.daemon.host.faults, { withoutFeatures: true, ...(promptEcho && { promptEcho }) });
    const client = await local.connect();
    const draftId = `draft ${promptEcho}`;
    const ask = { provider: "claude", cwd: local.home };
    const { id } = await client.createAgent({
      ...ask,
      initialPrompt: `Hello ${promptEcho}`,
      clientMessageId: `${draftId}:initial-message`,
    });
    // Made later, so a search from the newest down has to pass over it.
    await client.createAgent({ ...ask, initialPrompt: "Something else" });
    const place = { serverId: "s", workspaceId: "w", draftId, kind: "agent" as const };
    // sentAt is later than both agents, within the day that the search allows.
    const creation = { ...place, text: `Hello ${promptEcho}`, attachments: [], sentAt: Date.now() };
    expect((await findAgentToldFirst(client, creation))?.id).toBe(id);
  },
);
