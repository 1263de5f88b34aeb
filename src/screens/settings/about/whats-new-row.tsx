import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { openChangelog } from "@/chrome/changelog/changelog-store";
import { ChevronRight } from "@/ui/icons";
import { settingsStyles } from "@/ui/settings-rows/settings-styles";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

export function WhatsNewRow() {
  const { t } = useTranslation();
  return (
    <Pressable role="button" onPress={openChangelog} style={[settingsStyles.row, styles.row]}>
      <View style={settingsStyles.rowContent}>
        <Text style={settingsStyles.rowTitle}>{t("changelog.title")}</Text>
        <Text style={settingsStyles.rowHint}>{t("settings.about.whatsNewHint")}</Text>
      </View>
      <ThemedIcon icon={ChevronRight} size={ICON_SIZE.sm} color={foregroundMuted} />
    </Pressable>
  );
}

const styles = StyleSheet.create(({ colors }) => ({
  row: { _web: { _hover: { backgroundColor: colors.surface2 } } },
}));
