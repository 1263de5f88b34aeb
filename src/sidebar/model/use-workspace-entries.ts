/*
 * Joins the listed workspaces with what their hosts' sessions and the pending create flows tell of
 * them. One hook gives an entry for each known workspace, the other a single state for a folded
 * project. Both read the session store and the flow store, and both swap their inputs for
 * constants or empty lists when not enabled, so that events there cause no draw.
 */
import { useMemo, useState } from "react";
import { useStore } from "zustand";
import { STATUS_BUCKET_ORDER } from "@/protocol/agent-state-bucket";
import { createFlowStore, type PendingCreateFlow } from "@/session/create-flow/create-flow-store";
import { useSessionStore } from "@/session/use-session-store";
import {
  areSidebarWorkspaceSessionsEqual,
  createHostWorkspacesSelector,
  selectSidebarWorkspaceSessions,
  type SidebarWorkspaceSession,
} from "./host-workspaces";
import { listServerIds, type SidebarWorkspacePlacement } from "./sidebar-projects";
import {
  buildSidebarWorkspaceEntries,
  findEntryFacts,
  noEntries,
  type SidebarWorkspaceEntries,
} from "./workspace-entries";
import { deriveEffectiveWorkspaceStatus, findPendingStarts, type SidebarStatusBucket } from "./workspace-entry";

/**
 * Shared constants: a new empty array or map at each call would look like a change to the store's
 * subscribers.
 */
const noSessions: readonly SidebarWorkspaceSession[] = [];
const noFlows: ReadonlyMap<string, PendingCreateFlow> = new Map();

type Placements = readonly SidebarWorkspacePlacement[];

/** Without facts the entries stay as they were. */
function createEntriesKeeper() {
  // The last result, handed back to the next build so that unchanged entries can stay the same
  // objects. It survives a pause, so turning the hook on again replaces just what changed
  // meanwhile.
  let entries: SidebarWorkspaceEntries = noEntries;
  return (facts: Parameters<typeof buildSidebarWorkspaceEntries>[0] | null): SidebarWorkspaceEntries =>
    facts ? (entries = buildSidebarWorkspaceEntries({ ...facts, previousEntries: entries })) : entries;
}

/** What is known of the listed workspaces. While not enabled, hosts can say what they like, and nothing is drawn. */
export function useSidebarWorkspaceEntries(placements: Placements, enabled = true): SidebarWorkspaceEntries {
  const serverIds = useMemo(() => listServerIds(placements), [placements]);
  // The selection is compared by content, so a session change that does not touch these workspaces
  // draws nothing.
  const sessions = useSessionStore(
    (state) => (enabled ? selectSidebarWorkspaceSessions(state, serverIds) : noSessions),
    areSidebarWorkspaceSessionsEqual,
  );
  const flows = useStore(createFlowStore, ({ pendingByDraftId }) => (enabled ? pendingByDraftId : noFlows));
  // One keeper for each component that uses the hook, made at its first render; two users do not
  // share previous entries.
  const [keep] = useState(createEntriesKeeper);
  // While not enabled this gives the last entries, even if `placements` has changed since, or
  // `noEntries` if it was never enabled.
  return useMemo(
    () => keep(enabled ? { placements, sessions, pendingStarts: findPendingStarts(flows) } : null),
    [keep, enabled, placements, sessions, flows],
  );
}

interface FoldedProject {
  workspaces: Placements;
  /** False while the project's rows are shown: they speak for themselves. */
  enabled: boolean;
}

/** What matters most of a project's workspaces; null when nothing is known of them. */
export function useSidebarProjectStatusBucket({ workspaces, enabled }: FoldedProject): SidebarStatusBucket | null {
  const flows = useStore(createFlowStore, ({ pendingByDraftId }) => (enabled ? pendingByDraftId : noFlows));
  const select = useMemo(() => {
    // No placements means no hosts and no facts, so the selector gives null.
    const placements = enabled ? workspaces : [];
    // Takes the first bucket in the fixed order that any workspace is in: one failed and two done
    // give "failed".
    return createHostWorkspacesSelector(listServerIds(placements), (sessions) => {
      const facts = [...findEntryFacts({ placements, sessions, pendingStarts: findPendingStarts(flows) })];
      const statuses = new Set(facts.map(([, fact]) => deriveEffectiveWorkspaceStatus(fact).status));
      return STATUS_BUCKET_ORDER.find((bucket) => statuses.has(bucket)) ?? null;
    });
  }, [workspaces, enabled, flows]);
  // The selected value is a string or null, so the project is drawn again when its bucket changes,
  // not at each event within it.
  return useSessionStore(select);
}
