/*
 * Turns attention messages from a host into notifications of the operating system. For agents it
 * first drops those that are unwanted, already in view or not newer than the last one, then builds
 * the text from the session's state; for terminals the message already holds title and body. Both
 * paths end in `show`, which does not wait for the result.
 */
import type { PayloadOf } from "@/client/message-types";
import { getIsAppActivelyVisible } from "@/device/app-visibility";
import type { OsNotification } from "@/device/os-notification";
import { sendOsNotification } from "@/navigation/send-os-notification";
import {
  findLatestAssistantMessageText,
  getLatestPermissionRequest,
  resolveAgentAttentionNotification,
} from "@/session/attention/agent-attention";
import { sessionStore } from "@/session/session-store";

/**
 * A failure is logged here, since no caller awaits it and it would otherwise be an unhandled
 * rejection.
 */
function show(notification: OsNotification): void {
  sendOsNotification(notification).catch((error: unknown) =>
    console.warn("[Session] Failed to show a notification", error),
  );
}

/** Tells the person when an agent of the host has finished or needs them, unless they are looking at it. */
export function createAgentAttentionNotifier(serverId: string) {
  // Belongs to this one notifier: creating another for the same host starts with no memory of
  // earlier times.
  const lastAttentionTimeByAgent = new Map<string, number>();

  return function notifyAgentAttentionRequired(attention: PayloadOf<"agent_attention_required">): void {
    const { agentId, reason, notification } = attention;
    const session = sessionStore.getState().sessions.get(serverId);
    if (!attention.shouldNotify || reason === "error") return;
    // Both must hold. An agent that is focused while the app is out of sight still gets its
    // notice, and so does one in the background of a visible app.
    if (getIsAppActivelyVisible() && session?.focusedAgentId === agentId) return;
    const time = Date.parse(attention.timestamp);
    const lastTime = lastAttentionTimeByAgent.get(agentId);
    // After a message from 10:00, a repeat of it or one from 09:59 is dropped, and one from 10:01
    // passes.
    if (lastTime !== undefined && lastTime >= time) return;
    // Noted before the notice is built, so a message that leads to none still holds back its
    // repeats.
    lastAttentionTimeByAgent.set(agentId, time);

    // The session may be unknown; workspace and message are then simply absent. The head of the
    // stream is searched before the tail, which serves when the head has no assistant text.
    const resolved = resolveAgentAttentionNotification({
      ...(notification && { notification }),
      reason,
      serverId,
      workspaceId: session?.agents.get(agentId)?.workspaceId,
      agentId,
      assistantMessage:
        findLatestAssistantMessageText(session?.agentStreamHead.get(agentId) ?? []) ??
        findLatestAssistantMessageText(session?.agentStreamTail.get(agentId) ?? []),
      permissionRequest: getLatestPermissionRequest(session, agentId),
    });
    if (resolved) show(resolved);
  };
}

export function notifyTerminalAttentionRequired(
  hostId: string,
  attention: PayloadOf<"terminal_attention_required">,
): void {
  // The host's own id stands in when the message names no server. Unlike for agents, neither focus
  // nor repeats are checked here.
  const { title, body, serverId = hostId, terminalId, cwd, workspaceId, shouldNotify } = attention;
  if (shouldNotify) show({ title, body, data: { serverId, terminalId, cwd, ...(workspaceId && { workspaceId }) } });
}
