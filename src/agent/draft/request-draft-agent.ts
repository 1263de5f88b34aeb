import type { DaemonClient } from "@/client/daemon-client";
import { DaemonConnectionError, RequestNotSentError } from "@/client/errors";
import { i18n } from "@/i18n/i18n";
import type { AgentSnapshotPayload } from "@/protocol/agent-records";
import type { AgentSessionConfig } from "@/protocol/agent-session-config";
import { hostSupportsFeature } from "@/protocol/server-info";
import { encodeImages } from "@/session/attachments/attachment-store";
import { describeCreateFlow, type DraftCreation, type DraftCreationMark } from "@/session/create-flow/draft-creation";
import { workspaceDraftSubmissions } from "@/session/create-flow/draft-submission-store";
import { whenHostIsOnline } from "@/session/sending/wait-for-host";
import { findAgentToldFirst } from "./legacy-find-agent";

/** Whether the host can tell what became of a creation, and makes one once however often it is asked to. */
const keepsAccount = (client: DaemonClient) =>
  hostSupportsFeature(client.getLastServerInfoMessage(), "creationLifecycle");

/**
 * Asks the host for the agent until there is an answer, however often the line is lost until then. Fails when there is no
 * agent.
 */
export async function submitDraftCreateRequest(
  creation: DraftCreation,
  config: AgentSessionConfig,
): Promise<AgentSnapshotPayload> {
  const { serverId, workspaceId, draftId } = creation;
  const { clientMessageId, text, images = [], attachments = [] } = describeCreateFlow(creation);
  const encoded = await encodeImages(images);
  const request = {
    idempotencyKey: draftId,
    config,
    workspaceId,
    initialPrompt: text,
    clientMessageId,
    ...(encoded?.length && { images: encoded }),
    ...(attachments.length > 0 && { attachments }),
  };
  const begun = workspaceDraftSubmissions.getState().creationByDraftId.get(draftId);
  for (;;) {
    const client = await whenHostIsOnline(serverId);
    if (!client) throw new Error(i18n.t("workspace.terminal.hostDisconnected"));
    const isSafeToRepeat = keepsAccount(client);
    // An older host would make another workspace for it, though this one is there.
    if (begun && isSafeToRepeat) return begun.retry(request);
    try {
      return await client.createAgent(request);
    } catch (error) {
      if (!(error instanceof DaemonConnectionError)) throw error;
      if (isSafeToRepeat || error instanceof RequestNotSentError) continue;
    }
    const agent = await findDraftAgent(creation);
    if (agent) return agent;
    throw new Error(i18n.t("composer.errors.messageLost"));
  }
}

/** Finds out what became of a creation, however long that takes, and makes nothing. Null: there is no agent. */
export async function findDraftAgent(creation: DraftCreationMark): Promise<AgentSnapshotPayload | null> {
  for (;;) {
    const client = await whenHostIsOnline(creation.serverId);
    if (!client) return null;
    try {
      return keepsAccount(client)
        ? await client.findCreatedAgent(creation.kind, creation.draftId)
        : await findAgentToldFirst(client, creation);
    } catch (error) {
      if (!(error instanceof DaemonConnectionError)) throw error;
    }
  }
}
