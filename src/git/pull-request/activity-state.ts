import type { PrTimelineEntry } from "./timeline";

interface Choice {
  prNumber: number;
  activityId: string;
}

/** What a person has folded and unfolded. Entries in neither list stand as they do by themselves. */
export interface PrActivityState {
  collapsedKeys: readonly string[];
  expandedKeys: readonly string[];
}

export const getActivityState = (): PrActivityState => ({ collapsedKeys: [], expandedKeys: [] });

/** With the number, so that the choices for one pull request say nothing of the next. */
const getActivityStateKey = ({ prNumber, activityId }: Choice): string => `${prNumber}:${activityId}`;

const withKey = (keys: readonly string[], key: string) => (keys.includes(key) ? keys : [...keys, key]);
const withoutKey = (keys: readonly string[], key: string) => keys.filter((other) => other !== key);

export function collapseActivity({ collapsedKeys, expandedKeys }: PrActivityState, choice: Choice): PrActivityState {
  const key = getActivityStateKey(choice);
  return { collapsedKeys: withKey(collapsedKeys, key), expandedKeys: withoutKey(expandedKeys, key) };
}

export function expandActivity({ collapsedKeys, expandedKeys }: PrActivityState, choice: Choice): PrActivityState {
  const key = getActivityStateKey(choice);
  return { collapsedKeys: withoutKey(collapsedKeys, key), expandedKeys: withKey(expandedKeys, key) };
}

/** What is settled, or about code that is gone, makes room for the rest. */
function shouldCollapseByDefault(entry: PrTimelineEntry): boolean {
  if (entry.kind === "review") return false;
  if (entry.kind === "thread") return entry.isResolved === true || entry.location?.isOutdated === true;
  const location = entry.activity.kind === "comment" ? entry.activity.location : undefined;
  return location?.isResolved === true || location?.isOutdated === true;
}

/** The ids of all entries that are folded, threads inside of reviews included. */
export function getCollapsedEntryIds(
  { collapsedKeys, expandedKeys }: PrActivityState,
  { prNumber, entries }: { prNumber: number; entries: readonly PrTimelineEntry[] },
): ReadonlySet<string> {
  const collapsed = new Set(collapsedKeys);
  const expanded = new Set(expandedKeys);
  const ids = new Set<string>();
  const visit = (entry: PrTimelineEntry) => {
    const key = getActivityStateKey({ prNumber, activityId: entry.id });
    if (collapsed.has(key) || (shouldCollapseByDefault(entry) && !expanded.has(key))) ids.add(entry.id);
    if (entry.kind === "review") entry.threads.forEach(visit);
  };
  entries.forEach(visit);
  return ids;
}
