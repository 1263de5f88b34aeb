import { useState } from "react";

/** Most projects fit; what is behind the rest is told by the row that shows it. */
const LIMIT = 10;

/** Shows the first rows of a long group only, until the person asks for all. */
export function useLimitedSidebarGroup<Item>(items: readonly Item[]) {
  const [expanded, setExpanded] = useState(false);
  const canToggle = items.length > LIMIT;
  const isCut = canToggle && !expanded;
  return {
    visibleItems: isCut ? items.slice(0, LIMIT) : items,
    hiddenItems: isCut ? items.slice(LIMIT) : [],
    expanded,
    canToggle,
    toggleExpanded: () => setExpanded(!expanded),
  };
}
