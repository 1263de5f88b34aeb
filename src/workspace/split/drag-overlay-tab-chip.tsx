import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { usePanelDescriptor } from "@/panels/registry/panel-registry";
import type { WorkspacePlace } from "@/session/workspace-identity";
import type { WorkspaceTab } from "@/session/workspace-tabs/workspace-tab";
import { ICON_SIZE } from "@/ui/theme/scales";

interface Props extends WorkspacePlace {
  tabId: string;
  uiTabs: readonly WorkspaceTab[];
}

/** What follows the pointer while a tab is dragged. */
export function DragOverlayTabChip({ tabId, uiTabs, ...place }: Props) {
  const tab = uiTabs.find((open) => open.tabId === tabId);
  return tab && <Chip key={tab.target.kind} tab={tab} {...place} />;
}

function Chip({ tab, ...place }: WorkspacePlace & { tab: WorkspaceTab }) {
  const { t } = useTranslation();
  const { colors } = useUnistyles().theme;
  const { icon: Icon, label, titleState } = usePanelDescriptor(tab.target, { ...place, tabId: tab.tabId });
  return (
    <View style={styles.chip}>
      <Icon size={ICON_SIZE.sm} color={colors.foreground} />
      <Text style={styles.label} numberOfLines={1}>
        {titleState === "loading" ? t("common.states.loading") : label}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  chip: {
    flexDirection: "row",
    alignItems: "center",
    alignSelf: "flex-start",
    gap: spacing[2],
    maxWidth: 200,
    paddingHorizontal: spacing[3],
    paddingVertical: spacing[2],
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: borderRadius.md,
    backgroundColor: colors.surface1,
  },
  label: { flexShrink: 1, color: colors.foreground, ...text.body },
}));
