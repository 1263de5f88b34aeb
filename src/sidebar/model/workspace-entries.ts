import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { resolveWorkspaceMapKeyByIdentity } from "@/session/workspace-identity";
import type { SidebarWorkspaceSession } from "./host-workspaces";
import type { SidebarWorkspacePlacement } from "./sidebar-projects";
import {
  areSidebarWorkspaceEntriesEqual,
  createSidebarWorkspaceEntry,
  type EntryFacts,
  type PendingStart,
  type SidebarWorkspaceEntry,
} from "./workspace-entry";

/** By workspace key, in the order of the list. */
export type SidebarWorkspaceEntries = ReadonlyMap<string, SidebarWorkspaceEntry>;

export const noEntries: SidebarWorkspaceEntries = new Map();

interface Facts {
  placements: readonly SidebarWorkspacePlacement[];
  sessions: readonly SidebarWorkspaceSession[];
  /** See `findPendingStarts`. */
  pendingStarts: ReadonlyMap<string, PendingStart>;
}

/** What the host says of a workspace after it has made the agent goes for that one too. */
function isOutdated({ submittedAt, isMade }: PendingStart, { statusEnteredAt }: WorkspaceDescriptor): boolean {
  return isMade && statusEnteredAt !== null && statusEnteredAt.getTime() > submittedAt;
}

/** What is known of each place in the list; places whose workspace no host has told of are left out. */
export function* findEntryFacts({ placements, sessions, pendingStarts }: Facts): Generator<[string, EntryFacts]> {
  const sessionsById = new Map(sessions.map((session) => [session.serverId, session]));
  for (const { workspaceKey, serverId, workspaceId, projectViewKey } of placements) {
    const session = sessionsById.get(serverId);
    const id = resolveWorkspaceMapKeyByIdentity({ workspaces: session?.workspaces, workspaceId });
    const workspace = id === null ? undefined : session?.workspaces.get(id);
    if (!session || !workspace) continue;
    const activity = session.workspaceAgentActivity.get(workspace.id);
    const start = pendingStarts.get(workspaceKey);
    const submittedAt = start && !isOutdated(start, workspace) ? start.submittedAt : undefined;
    yield [workspaceKey, { serverId, workspace, projectViewKey, activity, submittedAt }];
  }
}

/** What each entry was made of, so that it is made only once. */
const madeOf = new WeakMap<SidebarWorkspaceEntry, EntryFacts>();

function isMadeOf(entry: SidebarWorkspaceEntry, facts: EntryFacts): boolean {
  const before = madeOf.get(entry);
  return (
    before?.workspace === facts.workspace &&
    before.activity === facts.activity &&
    before.submittedAt === facts.submittedAt &&
    before.projectViewKey === facts.projectViewKey &&
    before.serverId === facts.serverId
  );
}

function renewEntry(before: SidebarWorkspaceEntry | undefined, facts: EntryFacts): SidebarWorkspaceEntry {
  if (before && isMadeOf(before, facts)) return before;
  const made = createSidebarWorkspaceEntry(facts);
  const entry = before && areSidebarWorkspaceEntriesEqual(before, made) ? before : made;
  madeOf.set(entry, facts);
  return entry;
}

/** Takes over the entries in which nothing has changed, and the whole map when that is true of all. */
export function buildSidebarWorkspaceEntries({
  previousEntries = noEntries,
  ...facts
}: Facts & { previousEntries?: SidebarWorkspaceEntries }): SidebarWorkspaceEntries {
  const entries = new Map<string, SidebarWorkspaceEntry>();
  const before = previousEntries.entries();
  let isUnchanged = true;
  for (const [key, fact] of findEntryFacts(facts)) {
    const entry = renewEntry(previousEntries.get(key), fact);
    entries.set(key, entry);
    const [previousKey, previousEntry] = before.next().value ?? [];
    if (previousKey !== key || previousEntry !== entry) isUnchanged = false;
  }
  return isUnchanged && entries.size === previousEntries.size ? previousEntries : entries;
}
