/*
 * Joins two sources into one list: agents from the session store, and subagents that a provider
 * reports, from a store of their own. Both selectors build a new array at each run, and
 * `isSameList` keeps the former one when the contents match; the final `useMemo` relies on that to
 * keep its result. An effect asks the host for the provider's subagents, and the answer is awaited
 * only for its failure, as the list itself is read from the store.
 */
import { useEffect, useMemo } from "react";
import { isSameList } from "@/base/is-same-list";
import { useStoreWhileActive } from "@/device/panel-activity";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { usePendingArchiveAgentIds } from "@/replica/directory/use-archive-pending";
import type { AgentSnapshot } from "@/session/agent-snapshot";
import { useHostFeature } from "@/session/host-features";
import { refreshProviderSubagents } from "@/session/provider-subagents/fetch-provider-subagents";
import { parentPrefix, providerSubagentStore } from "@/session/provider-subagents/provider-subagent-store";
import { useSessionStore } from "@/session/use-session-store";
import type { ProviderSubagentDescriptor } from "@/protocol/timeline-messages";
import { toManagedRow, toProviderRow, type SubagentRow } from "./subagent-row";

interface Parent {
  serverId: string;
  parentAgentId: string;
  /** For those that a provider's subagent has started. */
  providerParentSubagentId?: string;
}

/** The agents that an agent has started, the oldest first. A list stays the same while nothing in it changes. */
export function useSubagentsForParent(parent: Parent): readonly SubagentRow[] {
  const { serverId, parentAgentId, providerParentSubagentId } = parent;
  const archiving = usePendingArchiveAgentIds(serverId);
  // Below a provider's subagent there are no managed agents, so the list is empty there. An agent
  // whose archiving is pending is left out before its `archivedAt` is set.
  const managed = useSessionStore(
    ({ sessions }): AgentSnapshot[] =>
      providerParentSubagentId
        ? []
        : [...(sessions.get(serverId)?.agents.values() ?? [])].filter(
            (agent) => agent.parentAgentId === parentAgentId && !agent.archivedAt && !archiving.has(agent.id),
          ),
    isSameList,
  );

  const hasProviderSubagents = useHostFeature(serverId, "providerSubagents");
  const hasNesting = useHostFeature(serverId, "providerSubagentNesting");
  const provided = useStoreWhileActive(
    providerSubagentStore,
    ({ descriptors, hiddenFromTrack }): ProviderSubagentDescriptor[] => {
      // Without nesting a child cannot be told from its parent's siblings, so a nested list stays
      // empty instead of showing them all.
      if (!hasProviderSubagents || (providerParentSubagentId && !hasNesting)) return [];
      const prefix = parentPrefix(serverId, parentAgentId);
      const own = [...descriptors].filter(([key]) => key.startsWith(prefix) && !hiddenFromTrack.has(key));
      const subagents = own.map(([, subagent]) => subagent);
      const parentId = providerParentSubagentId ?? null;
      // A descriptor without `parentSubagentId` counts as null and so belongs to the top list.
      // With nesting, one whose parent is "s1" shows only when "s1" is asked for; without it, all
      // are shown in one flat list.
      return hasNesting ? subagents.filter(({ parentSubagentId = null }) => parentSubagentId === parentId) : subagents;
    },
    isSameList,
  );

  const client = useSessionStore(({ sessions }) => sessions.get(serverId)?.client ?? null);
  // What a provider's subagents do while the line is lost is not told again.
  const isConnected = useHostRuntimeIsConnected(serverId);
  // Runs again when the connection returns, as `isConnected` is among the dependencies.
  useEffect(() => {
    // What is known already stays when the host does not answer.
    if (client && isConnected && hasProviderSubagents)
      refreshProviderSubagents(client, serverId, parentAgentId).catch(() => {});
  }, [client, isConnected, hasProviderSubagents, serverId, parentAgentId]);

  // The sort is stable: of rows created at the same time, managed ones come first.
  return useMemo(
    () =>
      [...managed.map(toManagedRow), ...provided.map(toProviderRow)].toSorted(
        (one, other) => Number(one.createdAt) - Number(other.createdAt),
      ),
    [managed, provided],
  );
}
