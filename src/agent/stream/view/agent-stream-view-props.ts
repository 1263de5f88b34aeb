import { dequal } from "dequal";
import type { Ref } from "react";
import { recordRenderProfileReasons } from "@/rich-text/render-profile";
import type { AgentSnapshot } from "@/session/agent-snapshot";
import type { PendingPermissionEntry } from "@/session/session-state";
import type { StreamItem } from "@/session/timeline/stream-item";
import type { TurnPresentation } from "@/session/timeline/turn-liveness";
import type { ToastApi } from "@/ui/overlays/toast-host";
import type { OlderHistoryPagination } from "../pagination/use-load-older-agent-history";
import type { StreamViewportHandle } from "../strategy/stream-viewport-props";
import type { OpenWorkspaceFile } from "./open-workspace-path";

export type AgentStreamViewHandle = Pick<StreamViewportHandle, "scrollToBottom">;

/** What a conversation reads of its agent. One that is yet to be made has no capabilities. */
export type StreamContext = Pick<AgentSnapshot, "cwd" | "workspaceId"> &
  Partial<Pick<AgentSnapshot, "capabilities" | "projectPlacement">>;

export interface AgentStreamViewProps {
  ref?: Ref<AgentStreamViewHandle>;
  agentId: string;
  serverId: string;
  /** A whole agent record fits too. */
  context: StreamContext;
  /** What is settled of its conversation. */
  streamItems: StreamItem[];
  /** What still streams; without it, the view follows the session by itself. */
  streamHead?: StreamItem[];
  /** Of all agents of the host. */
  pendingPermissions: ReadonlyMap<string, PendingPermissionEntry>;
  /** Messages from here that are still on their way. */
  pendingMessageSubmissions?: readonly { clientMessageId: string }[];
  turnPresentation: Pick<TurnPresentation, "isActive" | "startedAt"> & Partial<Pick<TurnPresentation, "turnId">>;
  /** Whether the host has told its conversation: until then an empty one says nothing. */
  isAuthoritativeHistoryReady?: boolean;
  /** How much of the bottom something else covers that the last row has to clear. */
  bottomOverlayTailClearance?: number;
  /** The same for the button that leads to the newest row. */
  bottomOverlayControlClearance?: number;
  toast?: ToastApi;
  onOpenWorkspaceFile?: OpenWorkspaceFile;
  /** Pages through other messages than the agent's own earlier ones. */
  historyPagination?: OlderHistoryPagination;
}

const contextFields = ["cwd", "workspaceId", "capabilities", "projectPlacement"] as const;

/** Whether the view would look the same. Much of an agent changes that its conversation does not show. */
export function agentStreamViewPropsEqual(before: AgentStreamViewProps, after: AgentStreamViewProps): boolean {
  const names = new Set([...Object.keys(before), ...Object.keys(after)]) as Set<keyof AgentStreamViewProps>;
  const changed = [...names].flatMap((name): string[] => {
    if (name === "context")
      return contextFields.filter((field) => !dequal(before.context[field], after.context[field]));
    return Object.is(before[name], after[name]) ? [] : [name];
  });
  recordRenderProfileReasons(`AgentStreamView:${after.agentId}`, changed);
  return changed.length === 0;
}
