/*
 * Draws one tab of the explorer's row in two steps: the outer component has the tab's presentation
 * resolved, and the inner one draws it and holds the hover state. A press and the drag handle
 * share one function for choosing the tab. Closing is reached by a middle click or from the
 * context menu, which also offers the move to the main area where the tab's target can live there.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import {
  nameTab,
  WorkspaceTabPresentationResolver,
  type WorkspaceTabPresentation,
} from "@/panels/tab-presentation/tab-presentation";
import { WorkspaceTabIcon } from "@/panels/tab-presentation/workspace-tab-icon";
import type { WorkspacePlace } from "@/session/workspace-identity";
import { panelTargetSupportsHost } from "@/session/workspace-tabs/panel-hosts";
import { ArrowLeftToLine, X } from "@/ui/icons";
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuSeparator,
  ContextMenuTrigger,
} from "@/ui/menu/context-menu";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { withMiddleClick } from "../tab-strip/middle-click";
import { SHADE_WIDTH } from "../tab-strip/scroll-shades";
import { useTabDragHandle } from "../tab-strip/tab-drag-handle";

interface Props extends WorkspacePlace {
  paneId: string;
  tab: WorkspacePaneTabDescriptor;
  /**
   * Decides the look and also the place in the keyboard order. If two tabs of a row had it set,
   * the Tab key would stop at both.
   */
  isActive: boolean;
  onNavigateTab: (tabId: string) => void;
  onCloseTab: (tabId: string) => void;
  onMoveTabToMain: (tabId: string) => void;
}

/** A tab of the explorer. What can be done to it stands in its menu, so that all of them fit beside each other. */
export function ExplorerSidebarTab(props: Props) {
  const { tab, serverId, workspaceId } = props;
  return (
    <WorkspaceTabPresentationResolver tab={tab} serverId={serverId} workspaceId={workspaceId}>
      {(presentation) => <Tab {...props} presentation={presentation} />}
    </WorkspaceTabPresentationResolver>
  );
}

/**
 * A component of its own because the presentation arrives in a render callback, where hooks may
 * not be called. State and drag handle therefore live here, below the resolver.
 */
function Tab({ presentation, tab, isActive, ...props }: Props & { presentation: WorkspaceTabPresentation }) {
  const { t } = useTranslation();
  // Set by hand from pointer events. A touch also enters, and is left out so that a tap does not
  // light the tab as a mouse over it would; leaving clears it whatever the pointer was.
  const [isHovered, setIsHovered] = useState(false);
  const { tabId, target } = tab;
  const choose = () => props.onNavigateTab(tabId);
  // Here isDragging comes from this tab's own handle and fades it to 0.3. It is not the rail's
  // prop of the same name, which the rail keeps to itself.
  const { handle, isDragging } = useTabDragHandle({ paneId: props.paneId, tabId, choose });
  // The outer View takes the tooltip's props, hover and middle click, and the trigger inside it
  // takes press and the role of a tab. The handle is spread first, so role, tabIndex and onPress
  // written after it win over the same names in it. A middle click closes without choosing the tab
  // first. In the menu the separator belongs to the move item: without that item, closing stands
  // alone with no line above it.
  return (
    <ContextMenu>
      <Tooltip delayDuration={300} enabledOnMobile={false}>
        <TooltipTrigger asChild>
          <View
            onPointerEnter={({ nativeEvent }) => setIsHovered(nativeEvent.pointerType !== "touch")}
            onPointerLeave={() => setIsHovered(false)}
            {...withMiddleClick(() => props.onCloseTab(tabId))}
          >
            <ContextMenuTrigger
              {...handle}
              role="tab"
              // The Tab key goes past the others, which the arrow keys reach.
              tabIndex={isActive ? 0 : -1}
              aria-selected={isActive}
              aria-label={nameTab(presentation)}
              testID={`explorer-sidebar-tab-${tabId}`}
              style={[styles.tab, (isActive || isHovered) && styles.lit, isDragging && styles.dragged]}
              onPress={choose}
            >
              <WorkspaceTabIcon presentation={presentation} active={isActive} backdrop="surfaceSidebar" />
              <Text style={[styles.label, isActive && styles.activeLabel]} numberOfLines={1}>
                {presentation.titleState === "loading" ? t("common.states.loading") : presentation.label}
              </Text>
            </ContextMenuTrigger>
          </View>
        </TooltipTrigger>
        <TooltipContent side="bottom" offset={8}>
          {presentation.tooltip}
        </TooltipContent>
      </Tooltip>
      <ContextMenuContent align="start" minWidth={180}>
        {panelTargetSupportsHost(props.serverId, target, "main") && (
          <>
            <ContextMenuItem
              leading={<ThemedIcon icon={ArrowLeftToLine} size={16} color={foregroundMuted} />}
              onSelect={() => props.onMoveTabToMain(tabId)}
            >
              {t("workspace.tabs.menu.moveToMain")}
            </ContextMenuItem>
            <ContextMenuSeparator />
          </>
        )}
        <ContextMenuItem
          leading={<ThemedIcon icon={X} size={16} color={foregroundMuted} />}
          onSelect={() => props.onCloseTab(tabId)}
        >
          {t("workspace.tabs.menu.close")}
        </ContextMenuItem>
      </ContextMenuContent>
    </ContextMenu>
  );
}

/**
 * Later entries in a style array win, so activeLabel must follow label to change its colour. A
 * long title is cut to one line within the 180, as the label may shrink. On the web the scroll
 * margin makes a tab that is scrolled into view stop a shade's width from the edge, so the shade
 * does not cover it.
 */
const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  tab: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[1.5],
    maxWidth: 180,
    height: 28,
    paddingHorizontal: spacing[2],
    borderRadius: borderRadius.md,
    _web: { scrollMarginInline: SHADE_WIDTH },
  },
  lit: { backgroundColor: colors.highlight.active },
  dragged: { opacity: 0.3 },
  label: { flexShrink: 1, color: colors.foregroundMuted, userSelect: "none", ...text.caption },
  activeLabel: { color: colors.foreground },
}));
