import { Pressable, Text, View } from "react-native";
import { useTranslation } from "react-i18next";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import type { WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import { usePanelDescriptor } from "@/panels/registry/panel-registry";
import type { WorkspacePlace } from "@/session/workspace-identity";
import { IconButton } from "@/ui/controls/icon-button";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { pressWithSpace } from "@/ui/controls/press-with-space";
import { getStatusDotColor, STATUS_INDICATOR_FILLED_DOT_SIZE } from "@/ui/controls/status-dot-color";
import { Plus, X } from "@/ui/icons";
import { WORKSPACE_SECONDARY_HEADER_HEIGHT } from "@/ui/layout";
import { ScrollView } from "@/ui/scroll-view";
import type { WorkspaceTabActions } from "./workspace-tab-actions";

export interface WorkspaceDesktopTabsRowProps extends WorkspacePlace {
  paneId: string;
  /** The person works in this pane. */
  isFocused: boolean;
  tabs: readonly WorkspacePaneTabDescriptor[];
  activeTabId: string | null;
  closingTabIds: ReadonlySet<string>;
  actions: WorkspaceTabActions;
  /** The tab that is dragged, in whatever pane it stands. */
  activeDragTabId: string | null;
  /** Where the dragged tab would land among these. */
  tabDropPreviewIndex: number | null;
  showPaneSplitActions: boolean;
  showPaneMaximizeAction: boolean;
  paneMaximized: boolean;
  onTogglePaneMaximized: () => void;
  onSplitRight: () => void;
  onSplitDown: () => void;
  focusModeEnabled: boolean;
  onExitFocusMode: () => void;
}

/** The tabs of a pane, and what can be done to it. */
export function WorkspaceDesktopTabsRow({
  tabs,
  activeTabId,
  actions,
  paneId,
  serverId,
  workspaceId,
}: WorkspaceDesktopTabsRowProps) {
  const { t } = useTranslation();
  return (
    <View style={styles.bar} testID="workspace-tabs-row">
      <ScrollView horizontal role="tablist" style={styles.tabs}>
        {tabs.map((tab) => (
          <Tab
            key={`${tab.kind}:${tab.key}`}
            serverId={serverId}
            workspaceId={workspaceId}
            tab={tab}
            isSelected={tab.tabId === activeTabId}
            actions={actions}
          />
        ))}
      </ScrollView>
      <IconButton
        icon={Plus}
        label={t("workspace.tabs.actions.newTab")}
        onPress={() => actions.onCreateNewTab({ paneId })}
      />
    </View>
  );
}

interface TabProps extends WorkspacePlace {
  tab: WorkspacePaneTabDescriptor;
  isSelected: boolean;
  actions: WorkspaceTabActions;
}

function Tab({ tab, serverId, workspaceId, isSelected, actions }: TabProps) {
  const { t } = useTranslation();
  const { theme } = useUnistyles();
  const { label, statusBucket } = usePanelDescriptor(tab.target, { serverId, workspaceId, tabId: tab.tabId });
  const backgroundColor = getStatusDotColor({ theme, bucket: statusBucket });
  const select = () => actions.onNavigateTab(tab.tabId);
  return (
    <View style={[styles.tab, isSelected && styles.selected]}>
      <Pressable
        role="tab"
        aria-selected={isSelected}
        style={styles.name}
        onPress={select}
        onKeyDown={pressWithSpace(select)}
      >
        {backgroundColor && <View style={[styles.dot, inlineDynamicStyle({ backgroundColor })]} />}
        <Text style={[styles.title, isSelected && styles.selectedTitle]} numberOfLines={1}>
          {label}
        </Text>
      </Pressable>
      <IconButton icon={X} label={t("common.actions.close")} onPress={() => actions.onCloseTab(tab.tabId)} />
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  bar: {
    flexDirection: "row",
    alignItems: "center",
    height: WORKSPACE_SECONDARY_HEADER_HEIGHT,
    borderBottomWidth: 1,
    borderColor: colors.border,
  },
  tabs: { flex: 1 },
  tab: {
    flexDirection: "row",
    alignItems: "center",
    maxWidth: 220,
    height: WORKSPACE_SECONDARY_HEADER_HEIGHT,
    borderBottomWidth: 2,
    borderColor: "transparent",
  },
  name: { flexDirection: "row", alignItems: "center", flexShrink: 1, gap: spacing[2], paddingLeft: spacing[3] },
  selected: { borderColor: colors.accent },
  dot: {
    width: STATUS_INDICATOR_FILLED_DOT_SIZE,
    height: STATUS_INDICATOR_FILLED_DOT_SIZE,
    borderRadius: borderRadius.full,
  },
  title: { flexShrink: 1, color: colors.foregroundMuted, ...text.caption },
  selectedTitle: { color: colors.foreground },
}));
