/*
 * Shows a workspace's tabs in a row that scrolls sideways, and reports which one is pressed. The
 * row holds no selection itself: the owner passes activeTabId and gets the whole tab back through
 * onSelect. Each tab looks up its own label and status.
 */
import { Pressable, Text, View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import type { WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import { usePanelDescriptor } from "@/panels/registry/panel-registry";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { pressWithSpace } from "@/ui/controls/press-with-space";
import { getStatusDotColor, STATUS_INDICATOR_FILLED_DOT_SIZE } from "@/ui/controls/status-dot-color";
import { ScrollView } from "@/ui/scroll-view";

interface Props {
  serverId: string;
  workspaceId: string;
  tabs: readonly WorkspacePaneTabDescriptor[];
  activeTabId: string | null;
  onSelect: (tab: WorkspacePaneTabDescriptor) => void;
}

export function TabRow({ tabs, activeTabId, onSelect, ...workspace }: Props) {
  // A single tab leaves nothing to choose, so the row takes up no space until there are two.
  if (tabs.length < 2) return null;
  return (
    <ScrollView horizontal role="tablist" style={styles.bar} contentContainerStyle={styles.tabs}>
      {tabs.map((tab) => (
        <Tab
          key={`${tab.kind}:${tab.key}`}
          {...workspace}
          tab={tab}
          isSelected={tab.tabId === activeTabId}
          onSelect={onSelect}
        />
      ))}
    </ScrollView>
  );
}

interface TabProps extends Pick<Props, "serverId" | "workspaceId" | "onSelect"> {
  tab: WorkspacePaneTabDescriptor;
  isSelected: boolean;
}

/**
 * A component of its own because it calls hooks: called inside the row's map, their number would
 * change with the number of tabs.
 */
function Tab({ tab, serverId, workspaceId, isSelected, onSelect }: TabProps) {
  const { theme } = useUnistyles();
  const { label, statusBucket } = usePanelDescriptor(tab.target, { serverId, workspaceId, tabId: tab.tabId });
  // Without a colour for the status there is no dot, and the label moves up to the edge.
  const backgroundColor = getStatusDotColor({ theme, bucket: statusBucket });
  const press = () => onSelect(tab);
  return (
    <Pressable
      role="tab"
      aria-selected={isSelected}
      style={[styles.tab, isSelected && styles.selected]}
      onPress={press}
      onKeyDown={pressWithSpace(press)}
    >
      {backgroundColor && <View style={[styles.dot, inlineDynamicStyle({ backgroundColor })]} />}
      <Text style={[styles.title, isSelected && styles.selectedTitle]} numberOfLines={1}>
        {label}
      </Text>
    </Pressable>
  );
}

/**
 * Every tab carries a transparent bottom border of 2, and selecting one just colours it, so the
 * labels don't jump. A long label shrinks to one line within the 220 limit.
 */
const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  bar: { flexGrow: 0, borderBottomWidth: 1, borderColor: colors.border },
  tabs: { paddingHorizontal: spacing[2] },
  tab: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    maxWidth: 220,
    minHeight: 36,
    paddingHorizontal: spacing[3],
    borderBottomWidth: 2,
    borderColor: "transparent",
  },
  selected: { borderColor: colors.accent },
  dot: {
    width: STATUS_INDICATOR_FILLED_DOT_SIZE,
    height: STATUS_INDICATOR_FILLED_DOT_SIZE,
    borderRadius: borderRadius.full,
  },
  title: { flexShrink: 1, color: colors.foregroundMuted, ...text.caption },
  selectedTitle: { color: colors.foreground },
}));
