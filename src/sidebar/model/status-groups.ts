import { STATUS_BUCKET_ORDER } from "@/protocol/agent-state-bucket";
import { preserveMapIdentity } from "@/session/preserve-identity";
import type { PinTimes } from "./pinned-workspaces";
import type { SidebarWorkspaceEntries } from "./workspace-entries";
import type { SidebarStatusBucket, SidebarWorkspaceEntry } from "./workspace-entry";

export const STATUS_BUCKET_LABELS: Record<SidebarStatusBucket, string> = {
  needs_input: "Needs input",
  failed: "Failed",
  attention: "Ready to review",
  running: "Working",
  done: "Done",
};

/** The workspaces in one state. */
export interface SidebarWorkspaceGroup {
  key: SidebarStatusBucket;
  label: string;
  rows: readonly SidebarWorkspaceEntry[];
}

/** Since when it is so: the latest first, and those without a time last. */
const since = ({ statusEnteredAt }: SidebarWorkspaceEntry) => statusEnteredAt?.getTime() ?? -Infinity;

interface Grouping {
  entries: SidebarWorkspaceEntries;
  /** Pinned workspaces have a section of their own, and are left out of the groups. */
  pinTimes: PinTimes;
  projectNamesByViewKey: ReadonlyMap<string, string>;
}

export function buildStatusGroups({ entries, pinTimes, projectNamesByViewKey }: Grouping): SidebarWorkspaceGroup[] {
  const rows = [...entries.values()].filter(({ workspaceKey }) => !pinTimes.has(workspaceKey));
  const byBucket = Map.groupBy(rows, ({ statusBucket }) => statusBucket);
  const projectOf = ({ projectViewKey }: SidebarWorkspaceEntry) => projectNamesByViewKey.get(projectViewKey) ?? "";
  const compare = (one: SidebarWorkspaceEntry, other: SidebarWorkspaceEntry) =>
    // Two unknown times are as far apart as nothing is from nothing.
    (since(other) === since(one) ? 0 : since(other) - since(one)) ||
    projectOf(one).localeCompare(projectOf(other)) ||
    one.name.localeCompare(other.name) ||
    one.workspaceKey.localeCompare(other.workspaceKey);
  return STATUS_BUCKET_ORDER.flatMap((key) => {
    const found = byBucket.get(key);
    return found ? { key, label: STATUS_BUCKET_LABELS[key], rows: found.toSorted(compare) } : [];
  });
}

/** Groups in which nothing has changed are the same objects again. */
export function createStatusGroupsBuilder(): (grouping: Grouping) => readonly SidebarWorkspaceGroup[] {
  let groups: ReadonlyMap<string, SidebarWorkspaceGroup> = new Map();
  let list: readonly SidebarWorkspaceGroup[] = [];
  return (grouping) => {
    const next = preserveMapIdentity(groups, new Map(buildStatusGroups(grouping).map((group) => [group.key, group])));
    if (next !== groups) list = [...next.values()];
    groups = next;
    return list;
  };
}
