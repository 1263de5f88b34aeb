/*
 * Turns dnd-kit's drag events into calls that reorder, move or split off tabs. While a tab is
 * held, the collision detection picks a tab or a pane's zone, computePreviews works out the
 * landing place from it, and follow keeps the result in state for the caller to draw. On release
 * the drop functions act on that stored preview instead of reckoning anew, so the tab goes where
 * the mark stood. Until then the layout callbacks are not called.
 */
import {
  KeyboardSensor,
  MeasuringStrategy,
  PointerSensor,
  closestCenter,
  pointerWithin,
  useSensor,
  useSensors,
  type Active,
  type ClientRect,
  type CollisionDetection,
  type DndContextProps,
  type DragMoveEvent,
  type Over,
  type UniqueIdentifier,
} from "@dnd-kit/core";
import { arrayMove, sortableKeyboardCoordinates } from "@dnd-kit/sortable";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { getWorkspacePaneDescriptors } from "@/panels/panes/pane-state";
import type { WorkspacePane } from "@/session/workspace-layout/layout";
import { panelTargetSupportsHost } from "@/session/workspace-tabs/panel-hosts";
import type { WorkspaceTab } from "@/session/workspace-tabs/workspace-tab";
import type { SplitPosition } from "@/session/workspace-layout/layout-tree";
import { findPointInPane, resolveSplitDropPosition, type SplitDropPreview } from "./drop-position";
import { asDragOverData, asWorkspaceTabDragData, type WorkspaceTabDragData } from "./tab-drag-data";
import { computeTabDropPreview, type TabDropPreview } from "./tab-drop-preview";

interface Options {
  serverId: string;
  uiTabs: readonly WorkspaceTab[];
  /** All panes, that of the explorer too. */
  panes: readonly WorkspacePane[];
  /**
   * When null, every pane counts as a "main" host.
   */
  explorerPaneId: string | null;
  onReorderTabsInPane: (paneId: string, tabIds: readonly string[]) => void;
  onMoveTabToPane: (tabId: string, paneId: string) => void;
  onSplitPane: (split: { tabId: string; targetPaneId: string; position: SplitPosition }) => void;
}

/**
 * A tab under the pointer goes before the pane around it. In what a row leaves free its last tab counts, and outside of
 * everything the nearest.
 */
const dropCollisionDetection: CollisionDetection = (args) => {
  // Without pointer coordinates, as in a keyboard drag, this is empty. No tab or zone is then
  // found, findTabBefore gives nothing either, and closestCenter decides.
  const under = pointerWithin(args);
  const ofKind = (kind: string) =>
    under.filter(({ id }) => {
      const container = args.droppableContainers.find((droppable) => droppable.id === id);
      return asDragOverData(container?.data.current)?.kind === kind;
    });
  const tabs = ofKind("workspace-tab");
  if (tabs.length > 0) return tabs;
  const zones = ofKind("split-pane-drop");
  if (zones.length > 0) return zones;
  const lastTab = findTabBefore(args);
  return lastTab ? [{ id: lastTab.id }] : closestCenter(args);
};

/** The tab that stands next to the pointer on its left, in the same row. */
function findTabBefore({ pointerCoordinates, droppableContainers, droppableRects }: Parameters<CollisionDetection>[0]) {
  if (!pointerCoordinates) return undefined;
  const { x, y } = pointerCoordinates;
  const rightEnd = ({ id }: { id: UniqueIdentifier }) => droppableRects.get(id)?.right ?? 0;
  // Tabs of a pane further left can stand at the same height and pass the filter too, so the
  // greatest right end is taken. With tabs ending at 100, 220 and 340, a pointer at 400 finds the
  // last.
  return droppableContainers
    .filter(({ id, data }) => {
      const rect = droppableRects.get(id);
      const isTab = asDragOverData(data.current)?.kind === "workspace-tab";
      return isTab && rect && rect.width > 0 && rect.top <= y && y <= rect.bottom && rect.right <= x;
    })
    .toSorted((one, other) => rightEnd(other) - rightEnd(one))[0];
}

// Enter and Space choose a tab; M takes it up, to be moved with the arrow keys.
const keyboardCodes = { start: ["KeyM"], cancel: ["Escape"], end: ["Enter", "Space", "KeyM"] };
/** A shorter press is a click. */
const activationConstraint = { distance: 8 };
/** The drop zones appear only once the drag has begun. */
const measuring = { droppable: { strategy: MeasuringStrategy.Always } };

function getRects({ active, over }: { active: Active; over: Over | null }): [ClientRect, ClientRect] | null {
  // The rectangle of the tab where it is held now, not where it started. A target without width or
  // height gives null, and so no preview.
  const dragged = active.rect.current.translated;
  return dragged && over && over.rect.width > 0 && over.rect.height > 0 ? [dragged, over.rect] : null;
}

/** Null while the keyboard moves the tab. */
function getPointer({ activatorEvent: start, delta }: Pick<DragMoveEvent, "activatorEvent" | "delta">) {
  // The activator event is the one that began the drag and does not change, so the movement since
  // is added: from 100, moved by 30, gives 130. Pointer events are mouse events too; keyboard
  // events are not.
  return start instanceof MouseEvent ? { x: start.clientX + delta.x, y: start.clientY + delta.y } : null;
}

/**
 * At most one of the two is set: a tab under the drag gives a mark in the row, a zone gives a mark
 * on the pane.
 */
interface Previews {
  tab: TabDropPreview | null;
  pane: SplitDropPreview | null;
}
/**
 * One shared object, so that setting it again while nothing is previewed leaves the state
 * unchanged for React.
 */
const nowhere: Previews = { tab: null, pane: null };

/** Lets tabs be dragged within their row, into another pane, and to an edge where they get a pane of their own. */
export function useTabDragging(options: Options) {
  const { serverId, uiTabs, panes, explorerPaneId, onReorderTabsInPane, onMoveTabToPane, onSplitPane } = options;
  const { t } = useTranslation();
  const [draggedTabId, setDraggedTabId] = useState<string | null>(null);
  const [previews, setPreviews] = useState(nowhere);
  const sensors = useSensors(
    useSensor(PointerSensor, { activationConstraint }),
    useSensor(KeyboardSensor, { coordinateGetter: sortableKeyboardCoordinates, keyboardCodes }),
  );
  const findPane = (paneId: string) => panes.find(({ id }) => id === paneId);

  function computePreviews(event: Pick<DragMoveEvent, "active" | "over" | "activatorEvent" | "delta">): Previews {
    const active = asWorkspaceTabDragData(event.active.data.current);
    const over = asDragOverData(event.over?.data.current);
    const rects = getRects(event);
    const target = uiTabs.find(({ tabId }) => tabId === active?.tabId)?.target;
    if (!active || !over || !rects || !target) return nowhere;
    const host = over.paneId === explorerPaneId ? "explorer" : "main";
    // A tab that the host cannot take gets no preview. This also prevents the drop, since both
    // drop functions require a preview for the pane they are given.
    if (!panelTargetSupportsHost(serverId, target, host)) return nowhere;
    const [activeRect, overRect] = rects;
    if (over.kind === "workspace-tab") {
      const pane = findPane(over.paneId);
      // If the pane is gone the list is empty, the tab held over is not found in it, and the
      // preview is null.
      const targetTabs = pane ? getWorkspacePaneDescriptors({ pane, tabs: uiTabs }) : [];
      const isByKey = event.activatorEvent instanceof KeyboardEvent;
      return { tab: computeTabDropPreview({ active, over, targetTabs, activeRect, overRect, isByKey }), pane: null };
    }
    const point = findPointInPane(overRect, activeRect, getPointer(event));
    if (!point) return nowhere;
    const { width, height } = overRect;
    return {
      tab: null,
      pane: { paneId: over.paneId, position: resolveSplitDropPosition({ width, height, ...point }) },
    };
  }

  /** At each movement of the pointer, most of which change nothing. */
  function follow(event: DragMoveEvent): void {
    const next = computePreviews(event);
    // computePreviews builds new objects each time, so they are compared by content. Returning the
    // previous one spares a render at every small movement.
    setPreviews((previous) => (JSON.stringify(previous) === JSON.stringify(next) ? previous : next));
  }

  function dropOnTabs({ paneId, tabId }: WorkspaceTabDragData, toPaneId: string): void {
    const { tab: preview } = previews;
    const source = findPane(paneId);
    const target = findPane(toPaneId);
    // A missing preview stops here as well, because its paneId is then undefined.
    if (!source?.tabIds.includes(tabId) || !target || preview?.paneId !== toPaneId) return;
    const { insertionIndex } = preview;
    if (source === target) {
      const index = source.tabIds.indexOf(tabId);
      // The insertion index is counted with the tab already taken out, as arrayMove expects: in a,
      // b, c, d, moving b from 1 to 3 gives a, c, d, b.
      if (index !== insertionIndex) onReorderTabsInPane(paneId, arrayMove([...source.tabIds], index, insertionIndex));
      return;
    }
    // The move comes first, because the order set after it names a tab that the target pane gets
    // only through the move.
    onMoveTabToPane(tabId, toPaneId);
    // Nothing is taken out of the target, so the index applies to its list directly: x put into c,
    // d at 1 gives c, x, d.
    const tabIds = [...target.tabIds.slice(0, insertionIndex), tabId, ...target.tabIds.slice(insertionIndex)];
    onReorderTabsInPane(toPaneId, tabIds);
  }

  function dropOnPane({ paneId, tabId }: WorkspaceTabDragData, targetPaneId: string): void {
    const { pane: preview } = previews;
    // The tab may have gone while it was held.
    if (preview?.paneId !== targetPaneId || !findPane(paneId)?.tabIds.includes(tabId)) return;
    // An edge splits the target even if the tab comes from that same pane; the centre of its own
    // pane changes nothing.
    if (preview.position !== "center") onSplitPane({ tabId, targetPaneId, position: preview.position });
    else if (targetPaneId !== paneId) onMoveTabToPane(tabId, targetPaneId);
  }

  function stop(): void {
    setDraggedTabId(null);
    setPreviews(nowhere);
  }

  /** To where a tab would go, for those who do not see it. */
  function tellPlace(data: unknown): string | undefined {
    // A pane's zone is not a tab, so over one there is no text to announce.
    const place = asWorkspaceTabDragData(data);
    const tabIds = findPane(place?.paneId ?? "")?.tabIds;
    if (!place || !tabIds) return undefined;
    return t("common.dragging.position", { position: tabIds.indexOf(place.tabId) + 1, count: tabIds.length });
  }

  const context: DndContextProps = {
    sensors,
    accessibility: {
      screenReaderInstructions: { draggable: t("common.dragging.instructions") },
      announcements: {
        onDragStart: ({ active }) => tellPlace(active.data.current),
        // Tells the place of the tab that is held over, not that of the dragged one: over the
        // second of four, position 2 and count 4.
        onDragOver: ({ over }) => tellPlace(over?.data.current),
        onDragEnd: ({ over }) => tellPlace(over?.data.current),
        onDragCancel: ({ active }) => tellPlace(active.data.current),
      },
    },
    measuring,
    collisionDetection: dropCollisionDetection,
    onDragStart: ({ active }) => setDraggedTabId(asWorkspaceTabDragData(active.data.current)?.tabId ?? null),
    onDragMove: follow,
    onDragOver: follow,
    onDragCancel: stop,
    onDragEnd({ active, over }) {
      // Clearing first does not lose the preview: the drop functions below still read the previews
      // of the render they were made in, and the setters affect only the next one. It also ends
      // the drag state when the drop comes to nothing.
      stop();
      const tab = asWorkspaceTabDragData(active.data.current);
      const target = asDragOverData(over?.data.current);
      if (!tab || !target) return;
      if (target.kind === "workspace-tab") dropOnTabs(tab, target.paneId);
      else dropOnPane(tab, target.paneId);
    },
  };
  return { context, draggedTabId, tabDropPreview: previews.tab, paneDropPreview: previews.pane };
}
