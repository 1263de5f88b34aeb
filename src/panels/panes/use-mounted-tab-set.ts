import { useState } from "react";
import { isSameList } from "@/base/is-same-list";

interface MountedTabs {
  activeTabId: string | null;
  allTabIds: readonly string[];
  /** The tabs that must not be unmounted. */
  retainedTabIds?: ReadonlySet<string>;
  /** How many tabs stay mounted in all, as far as the retained ones leave room. */
  cap: number;
}

const none: ReadonlySet<string> = new Set();

/** The active tab, those that are retained, and of the others the ones that were active last. In this order. */
export function deriveMountedTabIds(
  previous: readonly string[],
  { activeTabId, allTabIds, retainedTabIds = none, cap }: MountedTabs,
): readonly string[] {
  const isOpen = (tabId: string | null): tabId is string => tabId !== null && allTabIds.includes(tabId);
  const mounted = new Set([activeTabId, ...retainedTabIds].filter(isOpen));
  for (const tabId of previous) {
    if (mounted.size >= Math.max(1, cap)) break;
    if (isOpen(tabId)) mounted.add(tabId);
  }
  const next = [...mounted];
  return isSameList(next, previous) ? previous : next;
}

/** Which tabs of a pane stay mounted, so that going back to one shows it at once, as it was left. */
export function useMountedTabSet(tabs: MountedTabs): { mountedTabIds: ReadonlySet<string> } {
  const [previous, setPrevious] = useState<readonly string[]>([]);
  const mounted = deriveMountedTabIds(previous, tabs);
  if (mounted !== previous) setPrevious(mounted);
  return { mountedTabIds: new Set(mounted) };
}
