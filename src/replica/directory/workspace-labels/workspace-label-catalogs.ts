import { workspaceLabelKey } from "@/protocol/workspace-labels";
import type { WorkspaceLabelDefinition } from "@/protocol/workspace-records";
import { byLabelName } from "./host-workspace-label-replica";

export interface WorkspaceLabelHostState {
  serverId: string;
  /** Those of an offline host are the last known. */
  labels: WorkspaceLabelDefinition[];
  status: "online" | "offline" | "unsupported";
  /** Why an online host's labels could not be loaded. */
  error: string | null;
}

export type WorkspaceLabelHosts = ReadonlyMap<string, WorkspaceLabelHostState>;

/** One list of all labels. Where hosts have the same one, that of the target host counts, or else the first. */
export function mergeWorkspaceLabelCatalogs(merge: {
  catalogs: Pick<WorkspaceLabelHostState, "serverId" | "labels">[];
  targetServerId?: string | undefined;
}): WorkspaceLabelDefinition[] {
  const merged = new Map<string, WorkspaceLabelDefinition>();
  for (const { serverId, labels } of merge.catalogs) {
    for (const label of labels) {
      const key = workspaceLabelKey(label.name);
      if (serverId === merge.targetServerId || !merged.has(key)) merged.set(key, label);
    }
  }
  return [...merged.values()].toSorted(byLabelName);
}

/** All hosts, the labels of those that are online, and the host that the labels are for. */
export function projectWorkspaceLabels(hosts: WorkspaceLabelHosts, targetServerId?: string) {
  const all = [...hosts.values()];
  const catalogs = all.filter(({ status }) => status === "online");
  return {
    hosts: all,
    labels: mergeWorkspaceLabelCatalogs({ catalogs, targetServerId }),
    targetHost: targetServerId === undefined ? undefined : hosts.get(targetServerId),
  };
}

const none: WorkspaceLabelDefinition[] = [];

/** A host's labels by their names; a name without a label is left out. */
export function selectWorkspaceLabelDefinitions(selection: {
  hostsById: WorkspaceLabelHosts;
  serverId: string;
  names: string[] | undefined;
}): WorkspaceLabelDefinition[] {
  const { hostsById, serverId, names } = selection;
  if (!names?.length) return none;
  const labels = new Map(hostsById.get(serverId)?.labels.map((label) => [workspaceLabelKey(label.name), label]));
  return names.flatMap((name) => labels.get(workspaceLabelKey(name)) ?? []);
}

/** Whether a label that no host has is really gone. */
export function hasAuthoritativeWorkspaceLabelCatalog(hosts: WorkspaceLabelHostState[]): boolean {
  const online = hosts.filter(({ status }) => status === "online");
  return online.length > 0 && online.every(({ error }) => error === null);
}

export function buildWorkspaceLabelPickerRows(picker: { labels: WorkspaceLabelDefinition[]; assigned: string[] }) {
  const assigned = new Set(picker.assigned.map((name) => workspaceLabelKey(name)));
  return picker.labels.map(({ name, color }) => ({ name, color, assigned: assigned.has(workspaceLabelKey(name)) }));
}
