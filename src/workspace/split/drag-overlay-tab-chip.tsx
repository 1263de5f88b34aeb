/*
 * Looks up the dragged tab by its id among the open tabs, has its presentation resolved, and draws
 * icon and title in a small chip.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { WorkspaceTabPresentationResolver } from "@/panels/tab-presentation/tab-presentation";
import { WorkspaceTabIcon } from "@/panels/tab-presentation/workspace-tab-icon";
import type { WorkspacePlace } from "@/session/workspace-identity";
import type { WorkspaceTab } from "@/session/workspace-tabs/workspace-tab";
import { WORKSPACE_SECONDARY_HEADER_HEIGHT } from "@/ui/layout";

interface Props extends WorkspacePlace {
  tabId: string;
  /**
   * Searched on each render, so the chip follows a tab whose target changes during the drag.
   */
  uiTabs: readonly WorkspaceTab[];
}

/** What follows the pointer while a tab is dragged. */
export function DragOverlayTabChip({ tabId, uiTabs, ...place }: Props) {
  const { t } = useTranslation();
  const target = uiTabs.find((open) => open.tabId === tabId)?.target;
  // The tab may be closed while it is still being dragged; there is nothing to draw then.
  if (!target) return null;
  // The resolver wants a full descriptor, which is put together here with the tab id as its key
  // too. Until the title is loaded, a general loading text stands in its place.
  return (
    <WorkspaceTabPresentationResolver tab={{ key: tabId, tabId, kind: target.kind, target }} {...place}>
      {(presentation) => (
        <View style={styles.chip}>
          <WorkspaceTabIcon presentation={presentation} active backdrop="surface1" />
          <Text style={styles.label} numberOfLines={1}>
            {presentation.titleState === "loading" ? t("common.states.loading") : presentation.label}
          </Text>
        </View>
      )}
    </WorkspaceTabPresentationResolver>
  );
}

/**
 * The chip is at most 200 wide. Only the label is told to shrink, so a long title is cut to one
 * line.
 */
const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  chip: {
    flexDirection: "row",
    alignItems: "center",
    alignSelf: "flex-start",
    // Below the row of tabs, where a mark shows where it will land.
    transform: [{ translateY: WORKSPACE_SECONDARY_HEADER_HEIGHT }],
    gap: spacing[2],
    maxWidth: 200,
    paddingHorizontal: spacing[3],
    paddingVertical: spacing[2],
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: borderRadius.md,
    backgroundColor: colors.surface1,
    _web: { cursor: "grabbing" },
  },
  label: { flexShrink: 1, color: colors.foreground, ...text.body },
}));
