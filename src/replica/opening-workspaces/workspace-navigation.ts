import { buildHostWorkspaceOpenRoute, buildHostWorkspaceRoute } from "@/navigation/host-routes";
import type { AgentSnapshot } from "@/session/agent-snapshot";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";
import {
  buildWorkspaceKey,
  buildWorkspaceTabPersistenceKey,
  normalizeWorkspaceOpaqueId,
  resolveWorkspaceMapKeyByIdentity,
} from "@/session/workspace-identity";
import { generateDraftId } from "@/session/workspace-tabs/draft-keys";
import type { OpenWorkspaceTabRequest } from "@/session/workspace-layout/layout-store";
import type { WorkspaceTabPlacement } from "@/session/workspace-layout/layout";
import type { WorkspaceTabTarget } from "@/session/workspace-tabs/workspace-tab-target";
import type { LastWorkspaceSelection } from "./last-workspace-selection";

export interface WorkspaceNavigationInput extends LastWorkspaceSelection {
  /** Revealed in the workspace's layout. */
  target?: WorkspaceTabTarget;
  placement?: WorkspaceTabPlacement;
  pin?: boolean;
}

export type WorkspaceRoute = ReturnType<typeof buildHostWorkspaceRoute | typeof buildHostWorkspaceOpenRoute>;

export interface WorkspaceNavigationDeps {
  getSessionWorkspaces(serverId: string): ReadonlyMap<string, WorkspaceDescriptor> | undefined;
  getSessionAgents(serverId: string): Iterable<AgentSnapshot>;
  /** The layouts have been read from storage. */
  isWorkspaceLayoutHydrated(): boolean;
  openTab(input: OpenWorkspaceTabRequest): unknown;
  rememberLastWorkspace(selection: LastWorkspaceSelection): void;
  navigateToRoute(route: WorkspaceRoute): void;
}

function waitsSince({ attentionTimestamp, updatedAt }: AgentSnapshot): number {
  return (attentionTimestamp ?? updatedAt).getTime();
}

/** The agent that has waited for the person the longest. */
export function pickAttentionAgent(agents: readonly AgentSnapshot[]): string | undefined {
  // An agent that was just archived may still seem to wait. Its tab was closed, and must not open again.
  const waiting = agents.filter(
    (agent) => !agent.archivedAt && (agent.pendingPermissions.length > 0 || agent.requiresAttention),
  );
  return waiting.toSorted((a, b) => waitsSince(a) - waitsSince(b))[0]?.id;
}

const newDraftId = "new";

/** Reveals the target's tab in the layout of the workspace. */
export function prepareTabWith(
  { serverId, workspaceId, target, placement, pin }: WorkspaceNavigationInput & { target: WorkspaceTabTarget },
  { openTab }: Pick<WorkspaceNavigationDeps, "openTab">,
): void {
  const isNewDraft = target.kind === "draft" && target.draftId.trim() === newDraftId;
  openTab({
    workspaceKey: buildWorkspaceTabPersistenceKey({ serverId, workspaceId }) ?? "",
    target: isNewDraft ? { ...target, draftId: generateDraftId() } : target,
    intent: "reveal",
    pin: pin === true && target.kind === "agent",
    ...(placement && { placement }),
  });
}

/** Goes to a workspace and gives its address. Without a target it shows the agent there that needs the person most. */
export function navigateWith(input: WorkspaceNavigationInput, deps: WorkspaceNavigationDeps): WorkspaceRoute {
  const { serverId, workspaceId, target } = input;
  const key = resolveWorkspaceMapKeyByIdentity({ workspaces: deps.getSessionWorkspaces(serverId), workspaceId });
  // What is not here yet cannot show the agent: the workspace's screen does, as soon as it can.
  const isLayoutKnown = deps.isWorkspaceLayoutHydrated();
  const isDeferred = target?.kind === "agent" && (key === null || !isLayoutKnown);

  if (target && !isDeferred) prepareTabWith({ ...input, target }, deps);
  // A tab that is opened before the layout has been read takes the place of all that are in it.
  if (!target && key !== null && isLayoutKnown) {
    const agents = [...deps.getSessionAgents(serverId)];
    const agentId = pickAttentionAgent(agents.filter((agent) => normalizeWorkspaceOpaqueId(agent.workspaceId) === key));
    if (agentId) {
      deps.openTab({
        workspaceKey: buildWorkspaceKey({ serverId, workspaceId: key }),
        target: { kind: "agent", agentId },
        intent: "reveal",
      });
    }
  }
  const route = isDeferred
    ? buildHostWorkspaceOpenRoute(serverId, workspaceId, `agent:${target.agentId}`)
    : buildHostWorkspaceRoute(serverId, workspaceId);
  deps.rememberLastWorkspace({ serverId, workspaceId });
  deps.navigateToRoute(route);
  return route;
}
