import { router } from "expo-router";
import { HostAwayError } from "@/client/errors";
import { i18n } from "@/i18n/i18n";
import { buildNewWorkspaceRoute } from "@/navigation/app-routes";
import type { AgentTimelineCursor } from "@/protocol/timeline-items";
import { navigateToWorkspace } from "@/replica/opening-workspaces/go-to-workspace";
import { workspaceDraftSubmissions } from "@/session/create-flow/draft-submission-store";
import { requireClient } from "@/session/require-client";
import { findAgent } from "@/session/session-selectors";
import { sessionStore } from "@/session/session-store";
import type { AssistantMessageItem } from "@/session/timeline/stream-item";
import { buildDraftWorkspaceAttachmentScopeKey } from "@/session/workspace-attachments/scope-key";
import { workspaceAttachmentsStore } from "@/session/workspace-attachments/workspace-attachments-store";
import { generateDraftId } from "@/session/workspace-tabs/draft-keys";
import type { AssistantForkTarget } from "../messages/assistant-fork-menu";
import { buildDraftAgentSetup } from "./draft-agent-setup";

/** Up to where a conversation is taken over. All of it when neither is given. */
export interface TurnForkBoundary {
  boundaryCursor?: AgentTimelineCursor;
  boundaryMessageId?: string;
}

/** Null where the host could not tell which answer is meant. */
export function resolveAssistantTurnForkBoundary(
  { timelineCursor, messageId }: AssistantMessageItem,
  supportsCursor: boolean,
): TurnForkBoundary | null {
  const boundary = {
    ...(supportsCursor && timelineCursor && { boundaryCursor: timelineCursor }),
    ...(messageId && { boundaryMessageId: messageId }),
  };
  return Object.keys(boundary).length > 0 ? boundary : null;
}

interface Fork {
  serverId: string;
  agentId: string;
  target: AssistantForkTarget;
  boundary: TurnForkBoundary;
}

/** Opens a draft that goes on from a conversation: its agent gets to read what was said, and runs on the same. */
export async function forkAgent({ serverId, agentId, target, boundary }: Fork): Promise<void> {
  const away = i18n.t("workspace.terminal.hostDisconnected");
  const client = requireClient(serverId, away);
  const session = sessionStore.getState().sessions.get(serverId);
  const agent = findAgent(session, agentId);
  if (!agent) throw new HostAwayError(serverId, away);
  const { workspaceId, projectPlacement } = agent;
  if (target === "tab" && !workspaceId) throw new Error(i18n.t("message.actions.forkMissingWorkspace"));

  const history = await client.buildAgentForkContext(agentId, boundary);
  const { attachment, itemCount, boundaryMessageId, boundaryCursor } = history;
  if (!attachment) throw new Error(i18n.t("message.actions.forkFailed"));
  const draftId = generateDraftId();
  workspaceAttachmentsStore.getState().setWorkspaceAttachments({
    scopeKey: buildDraftWorkspaceAttachmentScopeKey(draftId),
    attachments: [
      {
        kind: "chat_history",
        id: `chat_history:${draftId}`,
        attachment,
        source: { serverId, agentId, boundaryMessageId, boundaryCursor, itemCount },
      },
    ],
  });

  const setup = buildDraftAgentSetup(agent);
  if (target === "tab" && workspaceId) {
    navigateToWorkspace({ serverId, workspaceId, target: { kind: "draft", draftId, setup } });
    return;
  }
  const sourceDirectory = projectPlacement?.checkout.cwd.trim() || agent.cwd.trim() || undefined;
  workspaceDraftSubmissions.getState().setDraftSetup({ draftId, setup, sourceDirectory: sourceDirectory ?? null });
  router.push(
    buildNewWorkspaceRoute({
      serverId,
      sourceDirectory,
      displayName: projectPlacement?.projectName,
      // The placement's key is not the project's id: it names the repository, on whatever host.
      projectId: workspaceId ? session?.workspaces.get(workspaceId)?.projectId : undefined,
      draftId,
    }),
  );
}
