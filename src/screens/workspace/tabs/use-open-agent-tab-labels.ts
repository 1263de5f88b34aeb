/*
 * Finds the open tabs of subagents that do not carry this client's label yet and writes the label
 * on them through the host's client. The label comes from the client ID, which is fetched once;
 * until it is there, no agent is picked. The session store supplies the agents, and the resulting
 * list of IDs drives an effect that sends one update after another. A pass with a failure is
 * repeated after a pause, until the effect is torn down.
 */
import { useEffect, useState } from "react";
import { shallow } from "zustand/shallow";
import type { DaemonClient } from "@/client/daemon-client";
import { getOrCreateClientId } from "@/host-runtime/clients/client-identity";
import { getOpenAgentTabLabel } from "@/protocol/agent-labels";
import type { AgentSnapshot } from "@/session/agent-snapshot";
import { findAgent } from "@/session/session-selectors";
import { useSessionStore } from "@/session/use-session-store";
import { buildWorkspaceKey, type WorkspacePlace } from "@/session/workspace-identity";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import type { WorkspaceTab } from "@/session/workspace-tabs/workspace-tab";

const RETRY_MS = 2000;

/** The subagents in these tabs whose host does not know yet that they are open here. */
export function getAgentTabsNeedingOpenLabel(
  tabs: readonly WorkspaceTab[],
  label: string,
  getAgent: (agentId: string) => AgentSnapshot | undefined,
): string[] {
  // An agent without a parent, or one the session cannot find, gives an empty array, which flatMap
  // drops. Any label value other than the string "true" counts as not marked.
  const needing = tabs.flatMap(({ target }) => {
    const agent = target.kind === "agent" ? getAgent(target.agentId) : undefined;
    return agent?.parentAgentId && agent.labels[label] !== "true" ? agent.id : [];
  });
  // The same agent may be open in two tabs: a, b, a becomes a, b, so a pass sends one update for
  // each.
  return [...new Set(needing)];
}

function useOpenTabLabel(): string | null {
  const [label, setLabel] = useState<string | null>(null);
  useEffect(() => {
    getOrCreateClientId().then(
      (clientId) => setLabel(getOpenAgentTabLabel(clientId)),
      (error: unknown) => console.warn("[OpenAgentTabLabels] Failed to resolve client ID", error),
    );
  }, []);
  return label;
}

interface Input {
  place: WorkspacePlace;
  client: DaemonClient | null;
  /** Without those that are being closed: their label has just been taken away. */
  tabs: readonly WorkspaceTab[];
}

/** Tells the host which subagents have a tab here, so that it does not tidy them away. */
export function useOpenAgentTabLabels({ place, client, tabs }: Input): void {
  const { serverId } = place;
  const workspaceKey = buildWorkspaceKey(place);
  const label = useOpenTabLabel();
  // The selector builds a new array at each call. The shallow comparison keeps the old one while
  // the IDs are equal and in the same order; otherwise unrelated session changes would restart the
  // effect below.
  const agentIds = useSessionStore(({ sessions }) => {
    const session = sessions.get(serverId);
    if (!session || !label) return [];
    return getAgentTabsNeedingOpenLabel(tabs, label, (agentId) => findAgent(session, agentId));
  }, shallow);
  useEffect(() => {
    if (!client || !label || agentIds.length === 0) return;
    let isOver = false;
    let retry: ReturnType<typeof setTimeout> | undefined;
    // Asks the layout store at the moment of the call, because a tab can be closed while an
    // earlier update is awaited. Going by the rendered tabs would put back a label that closing
    // has just taken away.
    const isOpen = (agentId: string) =>
      getWorkspaceLayoutStore()
        .getState()
        .getWorkspaceTabs(workspaceKey)
        .some(({ target }) => target.kind === "agent" && target.agentId === agentId);
    async function mark(target: DaemonClient, key: string): Promise<void> {
      let hasFailed = false;
      for (const agentId of agentIds) {
        if (isOver) return;
        if (!isOpen(agentId)) continue;
        try {
          await target.updateAgent(agentId, { labels: { [key]: "true" } });
        } catch (error) {
          console.warn("[OpenAgentTabLabels] Failed to mark open subagent tab", { error, agentId });
          hasFailed = true;
        }
      }
      // The next pass walks the whole list again, also over agents that went through. The flag is
      // asked once more since the cleanup may have run during the last await, when there was no
      // timer yet for it to clear.
      if (hasFailed && !isOver) retry = setTimeout(() => void mark(target, key), RETRY_MS);
    }
    void mark(client, label);
    return () => {
      isOver = true;
      clearTimeout(retry);
    };
  }, [client, label, agentIds, workspaceKey]);
}
