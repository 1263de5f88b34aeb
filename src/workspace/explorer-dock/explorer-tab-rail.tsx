/*
 * Draws the explorer's tabs as a row that scrolls sideways, with a plus button after it, and
 * offers one menu in two places: under that button and on a right click of the rail. The menu is
 * made from the launch catalog, reduced to the items that have a toggle target. Such an item works
 * as a switch, since it closes its tab if that is among the tabs given and otherwise launches it
 * into this pane. The catalog hook throws without a NewTabLauncherProvider above, so the rail
 * needs one too.
 */
import { useRef, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import type { WorkspacePlace } from "@/session/workspace-identity";
import { workspaceTabTargetsEqual } from "@/session/workspace-tabs/workspace-tab-target";
import { Plus } from "@/ui/icons";
import { WORKSPACE_SECONDARY_HEADER_HEIGHT } from "@/ui/layout";
import { ContextMenu, ContextMenuContent, ContextMenuTrigger } from "@/ui/menu/context-menu";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuSeparator } from "@/ui/menu/dropdown-menu";
import { IconMenuTrigger } from "@/ui/menu/icon-menu-trigger";
import { ScrollView } from "@/ui/scroll-view";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { LaunchItemIcon } from "../launcher/launch-item-parts";
import { useWorkspaceTabLaunchCatalog } from "../launcher/new-tab-launcher";
import { useActiveTabInSight } from "../tab-strip/active-tab-in-sight";
import { DropMark, resolveDropSide } from "../tab-strip/drop-mark";
import { HorizontalScrollBoundaryShades, useHorizontalScrollBoundary } from "../tab-strip/scroll-shades";
import { SortableTabs } from "../tab-strip/sortable-tabs";
import { useTabRowFocus } from "../tab-strip/tab-row-focus";
import { ExplorerSidebarTab } from "./explorer-tab";

interface Props extends WorkspacePlace {
  /**
   * Serves twice: the tabs hand it to their drag handles, and the menu uses it as the destination
   * of a view that it opens.
   */
  paneId: string;
  /**
   * Drawn in the order given. A tab's index here is what tabDropPreviewIndex is held against when
   * its drop mark is chosen, so both must count the same list.
   */
  tabs: readonly WorkspacePaneTabDescriptor[];
  /**
   * With null no tab is active, and then none of them is a stop for the Tab key.
   */
  activeTabId: string | null;
  isDragging: boolean;
  /** Where a dragged tab would land among these. */
  tabDropPreviewIndex: number | null;
  onNavigateTab: (tabId: string) => void;
  onCloseTab: (tabId: string) => void;
  onCreateNewTab: () => void;
  onMoveTabToMain: (tabId: string) => void;
  /**
   * Stands after the plus button and outside the scroller, so it stays in place while the tabs
   * scroll.
   */
  trailingAccessory?: ReactNode;
}

/** The tabs of the explorer, as high as those of the panes beside it. */
export function ExplorerSidebarTabRail(props: Props) {
  const { t } = useTranslation();
  // What remains in rail is spread onto the tabs unchanged: the ids of the place and the
  // callbacks. A prop added to Props reaches them too, unless it is taken out here.
  const { tabs, activeTabId, isDragging, tabDropPreviewIndex, trailingAccessory, ...rail } = props;
  // One element put in two menus. React mounts it separately in each place, so the two share no
  // state. It gets the whole props because it must see the tabs to know which views are open.
  const configuration = <Configuration {...props} />;
  const scroller = useRef<HostInstance>(null);
  useActiveTabInSight(scroller, activeTabId);
  // Of these options isDragging alone varies. The row claims no focus, names no controls and gives
  // no active tab, even when activeTabId is set.
  useTabRowFocus(scroller, { isFocused: false, controls: [], activeTabId: null, isDragging });
  // The handlers go on the ScrollView, but the shades are drawn beside it in the wrapping View.
  // Inside the scrolled content they would move away with the tabs.
  const { shades, handlers } = useHorizontalScrollBoundary();
  return (
    <ContextMenu>
      <ContextMenuTrigger contextOnly enabledOnMobile={false} style={styles.rail} testID="explorer-sidebar-tab-rail">
        <View ref={scroller} style={styles.scroll}>
          <ScrollView
            {...handlers}
            horizontal
            role="tablist"
            showsHorizontalScrollIndicator={false}
            style={styles.scroll}
            contentContainerStyle={styles.tabs}
          >
            <SortableTabs tabIds={tabs.map(({ tabId }) => tabId)}>
              {tabs.map((tab, index) => (
                <View key={`${tab.key}:${tab.kind}`} style={styles.slot}>
                  <DropMark side={resolveDropSide({ index, count: tabs.length, previewIndex: tabDropPreviewIndex })} />
                  <ExplorerSidebarTab {...rail} tab={tab} isActive={tab.tabId === activeTabId} />
                </View>
              ))}
            </SortableTabs>
          </ScrollView>
          <HorizontalScrollBoundaryShades
            shades={shades}
            backdrop="surfaceSidebar"
            testIDPrefix="explorer-sidebar-tabs-scroll-shade"
          />
        </View>
        <DropdownMenu>
          <IconMenuTrigger icon={Plus} label={t("workspace.tabs.actions.newTab")} size="small" />
          <DropdownMenuContent side="bottom" align="end" minWidth={200}>
            {configuration}
          </DropdownMenuContent>
        </DropdownMenu>
        {trailingAccessory}
      </ContextMenuTrigger>
      <ContextMenuContent align="start" minWidth={200} testID="explorer-sidebar-tab-configuration">
        {configuration}
      </ContextMenuContent>
    </ContextMenu>
  );
}

/** Chooses what the explorer holds. */
function Configuration({ serverId, paneId, tabs, onCloseTab, onCreateNewTab }: Props) {
  const { t } = useTranslation();
  // For this purpose the built-in items are at most changes, files and pull request. The last has
  // no toggle target, and neither have terminal profiles, so the views below come down to changes,
  // files and the plugin panels.
  const groups = useWorkspaceTabLaunchCatalog({ serverId, purpose: "supporting", host: "explorer" });
  // Flattens the groups into one list, so their labels and accessories do not appear in this menu.
  // Returning an empty array drops an item, while a plain object counts as one entry.
  const views = groups.flatMap(({ items }) =>
    items.flatMap((item) => {
      // Held in a constant because the check for null would not carry over into the callback of
      // find if the property were read there again.
      const { toggleTarget } = item;
      if (!toggleTarget) return [];
      // Compared by content: a plugin's target is a new object each time the catalog is built, so
      // comparing with === would find no open tab. openTab stays undefined when the view is not
      // open.
      return { item, openTab: tabs.find(({ target }) => workspaceTabTargetsEqual(target, toggleTarget)) };
    }),
  );
  // A disabled item blocks opening but not closing. With item.disabled true and its tab open,
  // !openTab is false, so the entry can be chosen and closes the tab; once closed, it can no
  // longer be chosen. The separator depends on there being views, so it never ends the menu with
  // nothing beneath it.
  return (
    <>
      <DropdownMenuItem
        leading={<ThemedIcon icon={Plus} size={14} color={foregroundMuted} />}
        onSelect={onCreateNewTab}
      >
        {t("workspace.tabs.actions.newTab")}
      </DropdownMenuItem>
      {views.length > 0 && <DropdownMenuSeparator />}
      {views.map(({ item, openTab }) => (
        <DropdownMenuItem
          key={item.id}
          leading={<LaunchItemIcon item={item} size={14} />}
          selected={openTab !== undefined}
          disabled={!openTab && item.disabled}
          onSelect={() => (openTab ? onCloseTab(openTab.tabId) : item.launch({ kind: "open", paneId }))}
        >
          {item.label}
        </DropdownMenuItem>
      ))}
    </>
  );
}

/**
 * The row inside is 1 lower than the rail because the rail's bottom border takes that 1 out of the
 * same height. Change the two together, or the tabs will no longer fit above the line.
 */
const styles = StyleSheet.create(({ colors, spacing }) => ({
  rail: {
    flexDirection: "row",
    alignItems: "center",
    height: WORKSPACE_SECONDARY_HEADER_HEIGHT,
    paddingRight: spacing[1],
    borderBottomWidth: 1,
    borderColor: colors.border,
  },
  scroll: { flex: 1 },
  tabs: { alignItems: "center", height: WORKSPACE_SECONDARY_HEADER_HEIGHT - 1, paddingHorizontal: 4 },
  slot: { marginHorizontal: 2 },
}));
