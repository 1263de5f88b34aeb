import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { SidebarDisplayPreferencesMenu } from "../display/sidebar-display-preferences-menu";

/** Stands above the projects, and holds how they are shown. */
export function WorkspacesSectionHeader() {
  const { t } = useTranslation();
  return (
    <View style={styles.header}>
      <Text style={styles.title}>{t("sidebar.sections.workspaces")}</Text>
      <SidebarDisplayPreferencesMenu />
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  header: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    // Else the first row below would take some of the room that a finger needs.
    minHeight: { xs: 44, md: 0 },
    paddingLeft: spacing[2],
  },
  title: { color: colors.foregroundMuted, ...text.caption },
}));
