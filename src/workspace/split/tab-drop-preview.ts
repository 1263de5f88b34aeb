import type { WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import type { WorkspaceTabDragData } from "./tab-drag-data";

/** Where a dragged tab lands among the tabs of a pane. */
export interface TabDropPreview {
  paneId: string;
  /** The tab before which the mark stands; their number for the end. */
  indicatorIndex: number;
  /** The place that the tab has afterwards. */
  insertionIndex: number;
}

interface Span {
  left: number;
  width: number;
}

interface Drag {
  active: WorkspaceTabDragData;
  over: WorkspaceTabDragData;
  /** The tabs of the pane that the tab is held over. */
  targetTabs: readonly Pick<WorkspacePaneTabDescriptor, "tabId">[];
  activeRect: Span;
  overRect: Span;
  /** The arrow keys lay it upon a tab, and mean the place of that tab. */
  isByKey?: boolean;
}

const middleOf = ({ left, width }: Span) => left + width / 2;

/** Left of a tab's middle it lands before that tab, else behind it. */
export function computeTabDropPreview(drag: Drag): TabDropPreview | null {
  const { active, over, targetTabs, activeRect, overRect, isByKey = false } = drag;
  const overIndex = targetTabs.findIndex(({ tabId }) => tabId === over.tabId);
  if (overIndex < 0) return null;
  const { paneId } = over;
  const ownIndex = active.paneId === paneId ? targetTabs.findIndex(({ tabId }) => tabId === active.tabId) : -1;
  if (overIndex === ownIndex) return { paneId, indicatorIndex: ownIndex, insertionIndex: ownIndex };
  const isBehind = isByKey ? ownIndex >= 0 && ownIndex < overIndex : middleOf(activeRect) >= middleOf(overRect);
  const indicatorIndex = isBehind ? overIndex + 1 : overIndex;
  const isAfterOwnPlace = ownIndex >= 0 && indicatorIndex > ownIndex;
  return { paneId, indicatorIndex, insertionIndex: isAfterOwnPlace ? indicatorIndex - 1 : indicatorIndex };
}
