/*
 * Turns an agent's need for attention into a title, a body and the place that a click opens.
 * `resolveAgentAttentionNotification` takes the host's notification if there is one, and otherwise
 * has the payload built from the message or permission request it was given. The two lookup
 * functions find such a message or request in the session's state; they are separate, so a caller
 * runs them first and passes on what they return.
 */
import { buildNotificationPreview } from "../../base/notification-preview.ts";
import type { AgentPermissionRequest } from "../../protocol/agent-permissions.ts";
import type { AgentAttentionReason } from "../../protocol/agent-records.ts";
import { attentionWords } from "../../protocol/attention-words.ts";
import type { AgentStreamEvent } from "../../protocol/stream-events.ts";
import type { SessionState } from "../session-state.ts";
import type { StreamItem } from "../timeline/stream-item.ts";

type Attention = Extract<AgentStreamEvent, { type: "attention_required" }>;

/** What a person is shown when an agent needs them. A click goes where `data` says. */
export interface AgentAttentionNotification {
  title: string;
  body: string;
  data: { serverId: string; workspaceId: string; agentId: string; reason: AgentAttentionReason };
}

interface AttentionInput {
  reason: AgentAttentionReason;
  serverId: string;
  workspaceId: string;
  agentId: string;
  /**
   * Read only when the reason is "finished".
   */
  assistantMessage: string | null;
  /**
   * Read only when the reason is "permission"; null then leads to the fixed words.
   */
  permissionRequest: AgentPermissionRequest | null;
}

export function buildAgentAttentionNotificationPayload({
  assistantMessage,
  permissionRequest,
  ...data
}: AttentionInput): AgentAttentionNotification {
  const { reason, serverId, workspaceId, agentId } = data;
  // Functions, so that only the details of the actual reason are worked out. The record type
  // demands an entry for every reason, so a new one does not compile until it is added here.
  const details: Record<AgentAttentionReason, () => string | null> = {
    finished: () => assistantMessage,
    permission: () => permissionRequest && buildPermissionDetails(permissionRequest),
    error: () => null,
  };
  const words = attentionWords[reason];
  const body = buildNotificationPreview(details[reason]()) ?? words.body;
  return { title: words.title, body, data: { serverId, workspaceId, agentId, reason } };
}

function buildPermissionDetails({ title, description, input, metadata, name, kind }: AgentPermissionRequest): string {
  // The set drops a description that repeats the title: " Run it " and "Run it" give "Run it"
  // once, while "Run it" and "npm test" are joined by a dash.
  const words = new Set([title?.trim(), description?.trim()].filter(Boolean));
  if (words.size > 0) return [...words].join(" - ");
  // `JSON.stringify` returns undefined for undefined, which lets the name and then the kind step
  // in. An empty input object still counts and reads "{}".
  return JSON.stringify(input ?? metadata) ?? (name.trim() || kind);
}

export function findLatestAssistantMessageText(items: readonly StreamItem[]): string | null {
  const message = items.findLast((item) => item.kind === "assistant_message");
  return message?.text ?? null;
}

export function getLatestPermissionRequest(
  session: SessionState | undefined,
  agentId: string,
): AgentPermissionRequest | null {
  const pending = [...(session?.pendingPermissions.values() ?? [])].findLast((entry) => entry.agentId === agentId);
  // The session's own list goes first. The agent's record is asked only when that holds nothing
  // for this agent, and an empty list there ends in null.
  return pending?.request ?? session?.agents.get(agentId)?.pendingPermissions.at(-1) ?? null;
}

/** Null without a workspace: a click would lead nowhere. */
export function resolveAgentAttentionNotification({
  notification,
  workspaceId,
  ...attention
}: Omit<AttentionInput, "workspaceId"> & {
  /** As the host words it; then it also says where to go. */
  notification?: Attention["notification"];
  workspaceId: string | undefined;
}): AgentAttentionNotification | null {
  if (notification) {
    const { title, body, data } = notification;
    // Naming `workspaceId` again after the spread gives it the type that the check has proved, a
    // string; the spread alone would keep it optional.
    return data.workspaceId ? { title, body, data: { ...data, workspaceId: data.workspaceId } } : null;
  }
  return workspaceId ? buildAgentAttentionNotificationPayload({ ...attention, workspaceId }) : null;
}
