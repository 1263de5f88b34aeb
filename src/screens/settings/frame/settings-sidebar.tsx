/*
 * Lays out a fixed head above a scrolling list. The head holds the region by which the window is
 * dragged, the room kept for the window's own controls and the row that leaves the settings, so
 * none of these scroll away. SettingsGroups fills the rest and scrolls by itself.
 */
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { TitlebarDragRegion } from "@/chrome/window/titlebar-drag-region";
import { returnFromSettings } from "@/replica/opening-workspaces/return-from-settings";
import { SidebarHeaderRow } from "@/sidebar/nav/sidebar-header-row";
import { ArrowLeft } from "@/ui/icons";
import { HEADER_INNER_HEIGHT, SETTINGS_DESKTOP_SIDEBAR_WIDTH } from "@/ui/layout";
import { ScrollView } from "@/ui/scroll-view";
import { FONT_SIZE } from "@/ui/theme/scales";
import { WindowChromeSafeArea } from "@/ui/window-regions/window-chrome-safe-area";
import { SettingsGroups } from "./settings-groups";

/** The column beside the pages of a wide window. */
export function SettingsSidebar() {
  const { t } = useTranslation();
  return (
    <View style={styles.column}>
      <View>
        <TitlebarDragRegion />
        <WindowChromeSafeArea placement="below" />
        <View style={styles.back}>
          <SidebarHeaderRow
            variant="compact"
            icon={ArrowLeft}
            label={t("settings.backToWorkspace")}
            onPress={() => returnFromSettings({ kind: "root" })}
          />
        </View>
      </View>
      <ScrollView showsVerticalScrollIndicator={false} contentContainerStyle={styles.groups}>
        <SettingsGroups />
      </ScrollView>
    </View>
  );
}

/**
 * The width grows with the chosen text size but does not shrink with it: a base size 1.25 times
 * FONT_SIZE.base gives 1.25 times the usual width, while 0.9 times is raised to 1. The 40% cap
 * then leaves the page the larger part. The insets are added here, at the top of the column and at
 * the end of the list.
 */
const styles = StyleSheet.create(({ colors, fontSize, spacing }, { insets }) => ({
  column: {
    // Larger words need more room.
    width: SETTINGS_DESKTOP_SIDEBAR_WIDTH * Math.max(1, fontSize.base / FONT_SIZE.base),
    maxWidth: "40%",
    paddingTop: insets.top,
    borderRightWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surfaceSidebar,
  },
  back: {
    height: HEADER_INNER_HEIGHT,
    justifyContent: "center",
    paddingHorizontal: spacing[2],
    borderBottomWidth: 1,
    borderColor: colors.border,
  },
  groups: { padding: spacing[2], paddingBottom: insets.bottom + spacing[4] },
}));
