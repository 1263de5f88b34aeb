/*
 * Lays the panes out as flat siblings in one layer, with tab panels, borders and drop zones as
 * further siblings after them. The layout and the stored sizes give a tree without the explorer,
 * placePanes turns it into boxes in shares of the layer, and these become percentages. While a
 * border is dragged, styles are written straight to the elements by their order, so the order of
 * rendering and the list in previewResize must agree. The explorer's content lies in the same
 * layer but beyond its right edge, over the room that a separate column keeps free.
 */
import { DndContext, DragOverlay } from "@dnd-kit/core";
import { useEffect, useRef, useState, type CSSProperties, type FocusEvent } from "react";
import { useTranslation } from "react-i18next";
import { View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import {
  EXPLORER_SIDEBAR_MIN_WIDTH,
  resolveExplorerSidebarDockSizes,
  resolveExplorerSidebarWidth,
} from "@/panels/explorer-sidebar/explorer-sidebar-width";
import { MountedPanel } from "@/panels/panes/mounted-panel";
import { RenderProfile } from "@/rich-text/render-profile";
import { selectExplorerSidebarPaneId } from "@/session/workspace-layout/explorer-pane";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import {
  collectAllPanes,
  findPaneById,
  listPanes,
  type WorkspaceLayoutNode,
  type WorkspacePane,
} from "@/session/workspace-layout/layout";
import { useWorkspaceLayoutStore } from "@/session/workspace-layout/use-layout-store";
import { domElement } from "@/ui/dom-element";
import { keepEventsOfDrag } from "@/ui/draggable-list/drag-listeners";
import { WORKSPACE_SECONDARY_HEADER_HEIGHT } from "@/ui/layout";
import { RetainedPanel } from "@/ui/retained-panel";
import { useWindowChromeCorners } from "@/ui/window-regions/use-window-chrome";
import { removeWindowChromeCorner } from "@/ui/window-regions/window-chrome-corners";
import { WindowChromeRegion } from "@/ui/window-regions/window-chrome-region";
import { showThroughPages } from "../browser/resident-webviews";
import { ExplorerSidebarDock } from "../explorer-dock/explorer-sidebar-dock";
import { DragOverlayTabChip } from "./drag-overlay-tab-chip";
import { resolveDrawnTree } from "./drawn-tree";
import { shouldFocusPaneFromEventTarget, useFocusCameByKey } from "./pane-focus";
import { placePanes, type PaneBox } from "./place-panes";
import { afterPress } from "./pane-press";
import { ResizeHandle } from "./resize-handle";
import type { SplitContainerProps } from "./split-container-props";
import { SplitDropZone } from "./split-drop-zone";
import { SplitPaneView } from "./split-pane-view";
import { useMountedPanels } from "./use-mounted-panels";
import { useTabDragging } from "./use-tab-dragging";

/**
 * Shares run from 0 to 1, so 0.25 becomes 25%. Percentages let the boxes follow the size of the
 * layer without a new render.
 */
const percent = (share: number) => `${share * 100}%`;
const toStyle = ({ left, top, width, height }: PaneBox) => ({
  left: percent(left),
  top: percent(top),
  width: percent(width),
  height: percent(height),
});
/** The same without the row of tabs. */
const toPanelStyle = ({ left, top, width, height }: PaneBox) => ({
  left: percent(left),
  top: `calc(${percent(top)} + ${WORKSPACE_SECONDARY_HEADER_HEIGHT}px)`,
  width: percent(width),
  height: `calc(${percent(height)} - ${WORKSPACE_SECONDARY_HEADER_HEIGHT}px)`,
});
/** The explorer stands on the right of this layer, as wide as the panes leave it and as high as the shell. */
const besideLayer: CSSProperties = { left: "100%", bottom: 0, width: "calc(100cqw - 100%)" };
/**
 * The cqw and cqh units refer to the shell. With a shell of 1200 px and a layer of 900 px, the
 * explorer begins at 900 and is 1200 - 900 = 300 px wide. Standing on the bottom with the full
 * height of the shell, it also reaches up beside the main header.
 */
const explorerBox: CSSProperties = { ...besideLayer, height: "100cqh" };
/**
 * Anchored at the bottom as well, so the smaller height leaves the explorer's row of tabs free
 * above it.
 */
const explorerPanelBox: CSSProperties = {
  ...besideLayer,
  height: `calc(100cqh - ${WORKSPACE_SECONDARY_HEADER_HEIGHT}px)`,
};
/** What happens in one pane costs the others no layout. */
const slot: CSSProperties = { position: "absolute", display: "flex", contain: "strict" };
/** From a pane's tabs the Tab key leads to its panel, wherever that stands in the page. */
const inReadingOrder = (place: number): CSSProperties => ({ readingOrder: String(place) });

/**
 * Gives a copy with other sizes for one group. The tree passed in must stay as it is, because the
 * current render was made from it. An id that is not found changes no sizes.
 */
const withSizes = (node: WorkspaceLayoutNode, groupId: string, sizes: readonly number[]): WorkspaceLayoutNode => {
  if (node.kind === "pane") return node;
  const { group } = node;
  const children = group.children.map((child) => withSizes(child, groupId, sizes));
  return { kind: "group", group: { ...group, children, sizes: group.id === groupId ? sizes : group.sizes } };
};

/**
 * The panes of a workspace side by side, with the explorer docked on their right. All of them lie in one layer, with the
 * panels of their tabs over them, and only their places change: nothing in them is ever mounted anew.
 */
export function SplitContainer(props: SplitContainerProps) {
  const { layout, workspaceKey, serverId, workspaceId, uiTabs, focusModeEnabled, tabActions } = props;
  const explorerPaneId = useWorkspaceLayoutStore((state) => selectExplorerSidebarPaneId(state, workspaceKey));
  // Undefined until something is stored for this workspace; the sizes of the tree itself count
  // then.
  const sizesByGroup = useWorkspaceLayoutStore((state) => state.splitSizesByWorkspace[workspaceKey]);
  const tree = resolveDrawnTree(layout.root, explorerPaneId, sizesByGroup);
  const visible = collectAllPanes(tree);

  // The workspace key is kept with the pane, so that a pane maximized in one workspace has no
  // effect while another is shown.
  const [maximized, setMaximized] = useState<{ workspaceKey: string; paneId: string } | null>(null);
  const isThere = (paneId: string | null | undefined) => visible.some(({ id }) => id === paneId);
  // Filling the workspace makes sense only with neighbours to cover, so a single pane, or one that
  // is gone, gives null. The state is then cleared during this render; the condition no longer
  // holds in the next one, so this does not loop.
  const maximizedPaneId =
    maximized?.workspaceKey === workspaceKey && visible.length > 1 && isThere(maximized.paneId)
      ? maximized.paneId
      : null;
  // Forgotten for good, or the pane would fill the workspace again as soon as it could.
  if (maximized?.workspaceKey === workspaceKey && (!maximizedPaneId || focusModeEnabled)) setMaximized(null);
  // Falls back to the first pane when the focused one is not among the visible panes, so that
  // focus mode has something to show.
  const focusedPaneId = isThere(layout.focusedPaneId) ? layout.focusedPaneId : visible[0]?.id;
  // What is opened in another pane, or chosen or typed into there, is to be seen.
  if (maximizedPaneId && isThere(layout.focusedPaneId) && layout.focusedPaneId !== maximizedPaneId)
    setMaximized({ workspaceKey, paneId: layout.focusedPaneId! });
  // Focus mode goes before a maximized pane.
  const onlyPaneId = focusModeEnabled ? focusedPaneId : maximizedPaneId;
  // Once a single pane is chosen, the others count as not shown and get no room, and the chosen
  // one fills the layer.
  const isShown = ({ id, hidden }: WorkspacePane) => (onlyPaneId ? id === onlyPaneId : !hidden);

  // The panes come from the layout and not from the drawn tree, which lacks the explorer's pane.
  const dragging = useTabDragging({
    serverId,
    uiTabs,
    panes: listPanes(layout.root),
    explorerPaneId,
    onReorderTabsInPane: tabActions.onReorderTabsInPane,
    onMoveTabToPane: props.onMoveTabToPane,
    onSplitPane: props.onSplitPane,
  });
  const { draggedTabId, tabDropPreview, paneDropPreview } = dragging;
  const isDragging = draggedTabId !== null;
  // This effect and the one for the shell depend on whether there is a drag, not on which tab is
  // dragged, so they are set up when it begins and undone when it ends.
  useEffect(() => (isDragging ? showThroughPages() : undefined), [isDragging]);
  const shell = useRef<HostInstance>(null);
  useEffect(() => {
    const element = isDragging && domElement(shell.current);
    return element ? keepEventsOfDrag(element) : undefined;
  }, [isDragging]);

  // Has to be looked up in the layout, since the drawn tree leaves this pane out.
  const explorer = findPaneById(layout.root, explorerPaneId);
  const isExplorerShown = Boolean(explorer && !explorer.hidden && !focusModeEnabled);
  // The explorer's panels are first mounted when it is shown, and stay as they were left from then on.
  const [wasExplorerShown, setWasExplorerShown] = useState(isExplorerShown);
  if (isExplorerShown && !wasExplorerShown) setWasExplorerShown(true);

  const layer = useRef<HTMLDivElement>(null);
  // Panes that are not shown are still listed, which keeps their elements mounted. Of two panes
  // with 0.6 and 0.4 whose second is hidden, the first gets 0.6 / 0.6 = 1 and the second 0,
  // without a border between them.
  const { panes, borders } = placePanes(tree, isShown);
  // The explorer's pane is added by hand, so that the panels of its tabs are handled like those of
  // the others.
  const panels = useMountedPanels({
    serverId,
    workspaceId,
    panes: [...listPanes(tree), ...(explorer && wasExplorerShown ? [explorer] : [])],
    uiTabs,
  });
  const { t } = useTranslation();
  const cameByKey = useFocusCameByKey();

  /** Moves the panes themselves: nothing is drawn anew until the border is let go. */
  function previewResize(groupId: string, sizes: readonly number[]): void {
    const next = placePanes(withSizes(tree, groupId, sizes), isShown);
    // One entry for each slot, in the order in which they are rendered below: explorer, panes,
    // panels, borders. A slot that is added or moved there needs the same change here, or elements
    // get the place of another.
    const styles = [
      explorerBox,
      ...next.panes.map(({ box }) => toStyle(box)),
      ...panels.map(({ paneId }) => {
        // A panel without a place among the panes belongs to the explorer, which a border between
        // panes does not move.
        const place = next.panes.find(({ pane }) => pane.id === paneId);
        return place ? toPanelStyle(place.box) : explorerPanelBox;
      }),
      ...next.borders.map(({ box }) => toStyle(box)),
    ];
    // Direct children only: a div inside a pane would shift the count, and every later style would
    // land on the wrong element.
    const slots = layer.current?.querySelectorAll<HTMLElement>(":scope > div") ?? [];
    for (const [index, element] of [...slots].entries()) Object.assign(element.style, styles[index]);
  }

  // Both handlers listen in the capture phase, so nothing inside a pane can keep the event from
  // them by stopping it on its way up. Focus that comes from a pointer is left out of the second
  // one, since the press already brings the pane into use.
  const focusing = (paneId: string) => ({
    onPointerDownCapture: () => afterPress(() => props.onFocusPane(paneId)),
    onFocusCapture: ({ target }: FocusEvent) =>
      cameByKey() && shouldFocusPaneFromEventTarget(target) && props.onFocusPane(paneId),
  });

  const corners = useWindowChromeCorners();
  // The reading order leaves two numbers for each pane: 2i for the pane and 2i + 1 for its panels.
  // Borders follow with 2n, the explorer with 2n + 1 and its panels with 2n + 2. With two panes
  // that is 0 to 3, then 4, 5 and 6. The explorer therefore comes last, though its element is the
  // first in the layer.
  return (
    <RenderProfile id="SplitContainer">
      <DndContext {...dragging.context}>
        <View ref={shell} style={styles.shell}>
          <View style={styles.main}>
            <WindowChromeRegion corners={isExplorerShown ? removeWindowChromeCorner(corners, "top-right") : corners}>
              {props.renderMainHeader?.()}
            </WindowChromeRegion>
            <div ref={layer} style={{ position: "relative", flex: 1, minHeight: 0, readingFlow: "source-order" }}>
              <div style={{ ...slot, ...explorerBox, ...inReadingOrder(2 * panes.length + 1) }}>
                {explorer && isExplorerShown && (
                  <ExplorerSidebarDock
                    pane={explorer}
                    serverId={serverId}
                    workspaceId={workspaceId}
                    uiTabs={uiTabs}
                    isDragging={isDragging}
                    tabDropPreview={tabDropPreview}
                    onSelectTab={props.onSelectTabInPane}
                    onCloseTab={tabActions.onCloseTab}
                    onCreateNewTab={() => tabActions.onCreateNewTab({ paneId: explorer.id })}
                    onMoveTabToMain={(tabId) => focusedPaneId && props.onMoveTabToPane(tabId, focusedPaneId)}
                    headerAction={props.renderExplorerSidebarHeaderAction?.()}
                  />
                )}
              </div>
              {panes.map(({ pane, box, isShown: isPaneShown }, index) => (
                <div
                  key={pane.id}
                  style={{ ...slot, ...toStyle(box), ...inReadingOrder(2 * index) }}
                  {...focusing(pane.id)}
                >
                  <RetainedPanel active={isPaneShown}>
                    <WindowChromeRegion corners={focusModeEnabled ? "both" : "none"}>
                      <SplitPaneView
                        pane={pane}
                        serverId={serverId}
                        workspaceId={workspaceId}
                        uiTabs={uiTabs}
                        isWorkspaceFocused={props.isWorkspaceFocused}
                        isPaneFocused={pane.id === layout.focusedPaneId}
                        hasNeighbours={visible.length > 1}
                        isMaximized={pane.id === maximizedPaneId}
                        onToggleMaximized={(paneId) => {
                          // The focus has to move as well. With pane B focused, maximizing only A
                          // would be undone in the next render, where the maximized state goes
                          // over to the focused pane.
                          props.onFocusPane(paneId);
                          // Asking again for the pane that is maximized already brings the others
                          // back.
                          setMaximized(paneId === maximizedPaneId ? null : { workspaceKey, paneId });
                        }}
                        closingTabIds={props.closingTabIds}
                        tabActions={tabActions}
                        onSplitPaneEmpty={props.onSplitPaneEmpty}
                        focusModeEnabled={focusModeEnabled}
                        onExitFocusMode={props.onExitFocusMode}
                        draggedTabId={draggedTabId}
                        tabDropPreviewIndex={tabDropPreview?.paneId === pane.id ? tabDropPreview.indicatorIndex : null}
                      />
                    </WindowChromeRegion>
                  </RetainedPanel>
                </div>
              ))}
              {panels.map(({ paneId, tab, isActive }) => {
                const index = panes.findIndex(({ pane }) => pane.id === paneId);
                // For a panel of the explorer the index is -1 and this is undefined. That decides
                // its box, its reading order and whether a press or a key in it changes the
                // focused pane.
                const place = panes[index];
                const isPaneShown = place ? place.isShown : isExplorerShown;
                return (
                  <div
                    key={`panel:${tab.key}`}
                    // Hidden panels lie over each other, and must not take the clicks of the one that is shown.
                    style={{
                      ...slot,
                      ...(place ? toPanelStyle(place.box) : explorerPanelBox),
                      ...inReadingOrder(place ? 2 * index + 1 : 2 * panes.length + 2),
                      pointerEvents: isActive ? "auto" : "none",
                    }}
                    {...(place && focusing(paneId))}
                  >
                    <MountedPanel
                      paneId={paneId}
                      tab={tab}
                      isShown={isActive && isPaneShown}
                      // Working in the explorer leaves the focus with the panes.
                      isFocused={isActive && (!place || paneId === layout.focusedPaneId)}
                      isWorkspaceFocused={props.isWorkspaceFocused}
                      {...(place && { onFocusPane: props.onFocusPane })}
                      buildPaneContentModel={props.buildPaneContentModel}
                    />
                  </div>
                );
              })}
              {borders.map(({ groupId, index, direction, sizes, box, groupLength }) => (
                <ResizeHandle
                  key={`${groupId}:${index}`}
                  label={t("workspace.tabs.actions.resizePanes")}
                  testID="workspace-split-resize-handle"
                  direction={direction}
                  groupId={groupId}
                  index={index}
                  sizes={sizes}
                  style={{ ...toStyle(box), ...inReadingOrder(2 * panes.length) }}
                  measureGroup={() => {
                    // Turns the group's share into pixels. A group that takes half of a layer 1000
                    // px wide measures 500, so moving the pointer by 50 px shifts the border by
                    // 0.1. Without a layer the result is 0, and the handle begins no drag.
                    const { width = 0, height = 0 } = layer.current?.getBoundingClientRect() ?? {};
                    return groupLength * (direction === "horizontal" ? width : height);
                  }}
                  onPreviewResizeSplit={previewResize}
                  onResizeSplit={props.onResizeSplit}
                />
              ))}
              {isDragging &&
                panes.map(
                  ({ pane, box, isShown: isPaneShown }) =>
                    isPaneShown && (
                      <SplitDropZone
                        key={`drop:${pane.id}`}
                        paneId={pane.id}
                        preview={paneDropPreview}
                        style={toPanelStyle(box)}
                      />
                    ),
                )}
            </div>
          </View>
          {isExplorerShown && <ExplorerColumn workspaceKey={workspaceKey} />}
        </View>
        <DragOverlay dropAnimation={null}>
          {draggedTabId && (
            <DragOverlayTabChip tabId={draggedTabId} uiTabs={uiTabs} serverId={serverId} workspaceId={workspaceId} />
          )}
        </DragOverlay>
      </DndContext>
    </RenderProfile>
  );
}

/** The room that the panes leave to the explorer: as wide as the person has made it, and as they allow. */
function ExplorerColumn({ workspaceKey }: { workspaceKey: string }) {
  const { t } = useTranslation();
  const requestedWidth = useWorkspaceLayoutStore((state) => state.explorerSidebarWidthByWorkspace[workspaceKey]);
  // Stays 0 until the observer reports for the first time, which it does soon after it begins to
  // observe.
  const [containerWidth, setContainerWidth] = useState(0);
  const column = useRef<HTMLDivElement>(null);
  // Read from the page and not from the state, so that a drag reckons with the width of this
  // moment.
  const measure = () => column.current?.parentElement?.clientWidth ?? 0;
  // Takes the second share, which is the explorer's; the first is that of the panes. In a row of
  // 1200 px a share of 0.25 asks for 300 px, which is then fitted to what the row allows.
  const toWidth = ([, share = 0]: readonly number[]) => {
    const width = measure();
    return resolveExplorerSidebarWidth({ requestedWidth: share * width, containerWidth: width });
  };
  return (
    <div
      ref={(element) => {
        column.current = element;
        const row = element?.parentElement;
        if (!row) return undefined;
        // Watches the row and not the column, whose own width is derived from that of the row.
        const observer = new ResizeObserver(() => setContainerWidth(row.clientWidth));
        observer.observe(row);
        // React calls this when the ref is detached, so no observer is left behind on an old row.
        return () => observer.disconnect();
      }}
      style={{
        position: "relative",
        flexShrink: 0,
        minWidth: EXPLORER_SIDEBAR_MIN_WIDTH,
        width: resolveExplorerSidebarWidth({ requestedWidth, containerWidth }),
      }}
    >
      <ResizeHandle
        label={t("workspace.tabs.actions.resizePanes")}
        testID="workspace-explorer-sidebar-resize-handle"
        direction="horizontal"
        hitAreaAlignment="end"
        groupId="explorer-sidebar"
        index={0}
        sizes={resolveExplorerSidebarDockSizes({ requestedWidth, containerWidth })}
        style={{ left: 0, top: 0, height: "100%" }}
        measureGroup={measure}
        onPreviewResizeSplit={(_group, sizes) => {
          // One style is enough: the layer takes the width that the column leaves, and the
          // explorer's boxes are calculated from the edge of the layer.
          if (column.current) column.current.style.width = `${toWidth(sizes)}px`;
        }}
        onResizeSplit={(_group, sizes) =>
          getWorkspaceLayoutStore().getState().resizeExplorerSidebar(workspaceKey, toWidth(sizes))
        }
      />
    </div>
  );
}

/**
 * The container type makes the shell the measure for the explorer's cqw and cqh units; without it
 * they would refer to something else, such as the viewport.
 */
const styles = StyleSheet.create({
  shell: { flex: 1, flexDirection: "row", _web: { containerType: "size" } },
  // Its layer reaches over the room of the explorer.
  main: { flex: 1, minWidth: 0, zIndex: 1 },
});
