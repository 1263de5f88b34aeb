/*
 * Puts an agent that was fetched singly into the app's state. The agent goes either to the host's
 * runtime store or to the session's details, and the permissions it waits for then replace those
 * held for it.
 */
import type { DaemonClient } from "@/client/daemon-client";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { applyLegacyDaemonWorkspaceOwnership } from "@/replica/directory/legacy-workspace-ownership";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import { addPendingPermission } from "@/session/pending-permissions";
import { withEntry } from "@/session/preserve-identity";
import { sessionStore } from "@/session/session-store";

type AgentDetail = NonNullable<Awaited<ReturnType<DaemonClient["fetchAgent"]>>>;

/** Takes an agent that was asked for by itself. One that is archived, or at home nowhere, does not join the host's lists. */
export function storeFetchedAgentDetail(serverId: string, { agent: payload, project }: AgentDetail): void {
  // The project comes beside the payload, so it is merged in first: the choice of store below
  // depends on it.
  const fetched = { ...normalizeAgentSnapshot(payload, serverId), projectPlacement: project };
  const agent = applyLegacyDaemonWorkspaceOwnership({ serverId, agent: fetched });
  const { setAgentDetails, setPendingPermissions } = sessionStore.getState();
  if (!agent.archivedAt && agent.projectPlacement) getHostRuntimeStore().acceptAgentSnapshot(serverId, agent);
  else setAgentDetails(serverId, (details) => withEntry(details, agent.id, agent));
  // If requests 1 and 2 are held for this agent and the fetched one lists 2 and 3, then 1 goes and
  // 3 comes. Those of other agents stay.
  setPendingPermissions(serverId, (held) => {
    const others = new Map([...held].filter(([, { agentId }]) => agentId !== agent.id));
    return agent.pendingPermissions.reduce(
      (pending, request) => addPendingPermission(pending, agent.id, request),
      others as typeof held,
    );
  });
}
