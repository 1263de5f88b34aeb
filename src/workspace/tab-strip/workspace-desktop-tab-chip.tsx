/*
 * Draws one tab of a pane's row: a chip with icon, name and a mark for changes, a close button
 * over its right end, a tooltip and a context menu. The exported component resolves how the tab
 * presents itself and hands that to TabChip, which derives colours, names and test ids from it.
 * Hover is the only state kept here; whether the tab is active, closing, narrow or a drop target
 * comes from the row. What the person does goes back through the actions.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useHasFinePointer } from "@/device/has-fine-pointer";
import { isNative } from "@/device/platform";
import type { WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import type { WorkspacePlace } from "@/session/workspace-identity";
import { buildDeterministicWorkspaceTabId } from "@/session/workspace-tabs/workspace-tab-ids";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { buttonControlHeight } from "@/ui/controls/control-geometry";
import { IconButton } from "@/ui/controls/icon-button";
import { keepsFocus } from "@/ui/controls/keeps-focus";
import { X } from "@/ui/icons";
import { TrailingActionScrim } from "@/ui/trailing-action-scrim";
import { SCRIM_WIDTH } from "@/ui/trailing-action-scrim-props";
import { ContextMenu, ContextMenuContent, ContextMenuTrigger } from "@/ui/menu/context-menu";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { AgentTabTooltipBody, formatAgentTooltipTitle } from "./agent-tab-tooltip";
import { DropMark, type DropSide } from "./drop-mark";
import { withMiddleClick } from "./middle-click";
import { SHADE_WIDTH } from "./scroll-shades";
import { useTabDragHandle } from "./tab-drag-handle";
import { getCloseButtonTestId } from "./tab-menu-entries";
import { TabMenuItems } from "./tab-menu-items";
import {
  nameTab,
  WorkspaceTabPresentationResolver,
  type WorkspaceTabPresentation,
} from "@/panels/tab-presentation/tab-presentation";
import type { WorkspaceTabActions } from "./workspace-tab-actions";
import { WorkspaceTabIcon } from "@/panels/tab-presentation/workspace-tab-icon";

interface Props extends WorkspacePlace {
  paneId: string;
  tab: WorkspacePaneTabDescriptor;
  /** All tabs of the pane. */
  tabs: readonly WorkspacePaneTabDescriptor[];
  /**
   * The tab that its pane shows, also while the person works in another pane. Only together with
   * isFocused does it count as in use.
   */
  isActive: boolean;
  /** The person works in this pane. */
  isFocused: boolean;
  /**
   * While this holds, a spinner takes the place of the close button and shows without any hover.
   */
  isClosing: boolean;
  /** There is no room for all of them: each is as narrow as it can be. */
  isNarrow: boolean;
  actions: WorkspaceTabActions;
  /** Where a dragged tab would land: before this one, or behind it. */
  dropSide: DropSide | null;
}

/** The narrowest a tab gets, with the gap to the next. */
export const LEAST_TAB_WIDTH = 100;

/** One tab in the row of a pane. It is chosen as soon as it is pressed, also when it is then dragged away. */
export function ResolvedDesktopTabChip(props: Props) {
  // The resolver needs the tab and its place only; all props go on to TabChip along with the
  // presentation.
  const { tab, serverId, workspaceId } = props;
  return (
    <WorkspaceTabPresentationResolver tab={tab} serverId={serverId} workspaceId={workspaceId}>
      {(presentation) => <TabChip {...props} presentation={presentation} />}
    </WorkspaceTabPresentationResolver>
  );
}

function TabChip({ presentation, ...props }: Props & { presentation: WorkspaceTabPresentation }) {
  const { tab, tabs, isActive, isFocused, isClosing, actions, serverId, dropSide } = props;
  const { t } = useTranslation();
  // A finger that enters does not count as hover, so a tap neither lights the tab nor brings out
  // the close button.
  const [isHovered, setIsHovered] = useState(false);
  const isCompact = useIsCompactFormFactor();
  const hasFinePointer = useHasFinePointer();
  // Being active is not enough: in a split workspace the active tab of the other pane must still
  // answer a press with onNavigateTab, and choose would skip it if this looked at isActive alone.
  const isInUse = isActive && isFocused;
  // When another tab goes by itself, the focus comes to this one. A space that was typed for the other chooses nothing.
  const choose = () => {
    // One press can come here twice, when it goes down and when it ends. Once the first call has
    // made the tab the one in use, the second does nothing.
    if (!isInUse) actions.onNavigateTab(tab.tabId);
  };
  // A mouse chooses it anew, to go on in it. For a key, a page gives an event without a native one.
  const press = ({ nativeEvent }: { nativeEvent?: object }) =>
    nativeEvent && hasFinePointer ? actions.onNavigateTab(tab.tabId) : choose();
  // On the trigger the handle is spread first, so role, tabIndex, onPressIn and onPress given
  // there win over any of the same name in it. The handle gets choose as well, so a drag can
  // choose the tab by the same rule as a press.
  const { handle, isDragging } = useTabDragHandle({ paneId: props.paneId, tabId: tab.tabId, choose });
  // The active tab of the pane in use gets surface2, the active tab of another pane surface1, as
  // does a hovered one, and the rest surface0. The icon and the scrim under the close button get
  // the same value, so they blend with the chip. The value is also a key of the styles below, so a
  // new one needs a style of that name.
  const backdrop = isInUse ? "surface2" : isActive || isHovered ? "surface1" : "surface0";
  // Serves the test ids of the chip, its mark and its tooltip. A new tab goes by its own id, the
  // others by one built from their target; the menu's test id uses tabId for both.
  const id = tab.kind === "new_tab" ? tab.tabId : buildDeterministicWorkspaceTabId(tab.target);
  // Until the title is known, a grey bar stands where the label would, and the tooltip and the
  // spoken name say that it is loading.
  const isLoading = presentation.titleState === "loading";
  const title = isLoading ? t("common.states.loading") : presentation.tooltip;
  // What a screen reader says, and the title in an agent's tooltip. Tabs of other kinds show the
  // title from above in their tooltip instead.
  const name = isLoading ? title : nameTab(presentation);
  // Shared by the button and the middle mouse button.
  const close = () => actions.onCloseTab(tab.tabId);
  // On compact and native layouts the button is there at all times, as hover cannot be counted on
  // to bring it out. During closing it stays even when the pointer has left, because the spinner
  // sits in it.
  const showsClose = isHovered || isClosing || isCompact || isNative;
  // Also the base from which the rows of the menu get their test ids.
  const menuTestID = `workspace-tab-context-${tab.tabId}`;
  return (
    <View style={[styles.slot, props.isNarrow && styles.narrow]}>
      <DropMark side={dropSide} />
      <ContextMenu>
        <Tooltip delayDuration={400} enabledOnMobile={false}>
          <TooltipTrigger asChild>
            <View
              style={styles.frame}
              onPointerEnter={({ nativeEvent }) => setIsHovered(nativeEvent.pointerType !== "touch")}
              onPointerLeave={() => setIsHovered(false)}
              {...withMiddleClick(close)}
            >
              <ContextMenuTrigger
                {...handle}
                enabledOnMobile={false}
                testID={`workspace-tab-${id}`}
                role="tab"
                // The Tab key goes past the others, which the arrow keys reach.
                tabIndex={isActive ? 0 : -1}
                aria-selected={isActive}
                aria-label={name}
                style={[styles.chip, styles[backdrop], isDragging && styles.dragged]}
                onPressIn={choose}
                onPress={press}
              >
                <WorkspaceTabIcon presentation={presentation} active={isInUse || isHovered} backdrop={backdrop} />
                {isLoading ? (
                  <View style={styles.skeleton} />
                ) : (
                  <Text style={[styles.label, (isInUse || isHovered) && styles.lit]} numberOfLines={1}>
                    {presentation.label}
                  </Text>
                )}
                {presentation.modified && (
                  <View
                    style={styles.modified}
                    aria-label={t("workspace.tabs.modified")}
                    testID={`workspace-tab-modified-${id}`}
                  />
                )}
              </ContextMenuTrigger>
              {showsClose && (
                <View pointerEvents="box-none" style={styles.close} {...keepsFocus}>
                  <TrailingActionScrim backdrop={backdrop} />
                  {isClosing ? (
                    <LoadingSpinner size={12} />
                  ) : (
                    <IconButton
                      icon={X}
                      label={t("workspace.tabs.menu.close")}
                      size="small"
                      hidesTooltip
                      testID={getCloseButtonTestId(tab)}
                      onPress={close}
                    />
                  )}
                </View>
              )}
            </View>
          </TooltipTrigger>
          <TooltipContent side="bottom" offset={8} maxWidth={720} testID={`workspace-tab-tooltip-${id}`}>
            {tab.target.kind === "agent" ? (
              <AgentTabTooltipBody
                serverId={serverId}
                agentId={tab.target.agentId}
                title={formatAgentTooltipTitle(name)}
              />
            ) : (
              title
            )}
          </TooltipContent>
        </Tooltip>
        <ContextMenuContent align="start" minWidth={220} testID={menuTestID}>
          <TabMenuItems surface="desktop" tab={tab} tabs={tabs} menuTestIDBase={menuTestID} actions={actions} />
        </ContextMenuContent>
      </ContextMenu>
    </View>
  );
}

/**
 * The chip and the close area over it share this height; if they differed, the scrim would no
 * longer cover the chip from top to bottom.
 */
const height = buttonControlHeight.xs;

/**
 * A slot includes 2 of padding on either side, so chips stand 4 apart and are between 96 and 160
 * wide. Narrow slots are fixed at 100 and do not shrink, which makes the row overflow and scroll
 * instead of squeezing its tabs. The close area is placed absolutely, so showing it on hover does
 * not shift the label.
 */
const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  // As wide as its name, within limits; where there is little room all give some.
  slot: { flexShrink: 1, minWidth: LEAST_TAB_WIDTH, maxWidth: 160 + 4, paddingHorizontal: 2 },
  narrow: { flexShrink: 0, width: LEAST_TAB_WIDTH },
  frame: { justifyContent: "center" },
  chip: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[1],
    height,
    paddingHorizontal: spacing[2],
    borderRadius: borderRadius.md,
    _web: { scrollMarginInline: SHADE_WIDTH },
  },
  dragged: { opacity: 0.5 },
  surface0: { backgroundColor: colors.surface0 },
  surface1: { backgroundColor: colors.surface1 },
  surface2: { backgroundColor: colors.surface2 },
  label: { flexShrink: 1, color: colors.foregroundMuted, userSelect: "none", ...text.caption },
  lit: { color: colors.foreground },
  skeleton: { flex: 1, height: 10, borderRadius: borderRadius.full, backgroundColor: colors.surface3, opacity: 0.9 },
  modified: { width: 8, height: 8, borderRadius: borderRadius.full, backgroundColor: colors.foregroundMuted },
  close: {
    position: "absolute",
    right: 0,
    alignItems: "flex-end",
    justifyContent: "center",
    width: SCRIM_WIDTH,
    height,
    paddingRight: 4,
    overflow: "hidden",
    borderTopRightRadius: borderRadius.md,
    borderBottomRightRadius: borderRadius.md,
  },
}));
