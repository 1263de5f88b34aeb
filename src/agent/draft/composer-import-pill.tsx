import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { COMPOSER_PILL_CLEARANCE, COMPOSER_PILL_HIT_SLOP } from "@/ui/composer-track/pill-clearance";
import { composerPillStyles } from "@/ui/composer-track/pill-styles";
import { PackagePlus } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

/** Goes on with a conversation that was begun elsewhere, in place of a new one. */
export function ComposerImportPill({ onPress }: { onPress: () => void }) {
  const { t } = useTranslation();
  const title = t("importSession.title");
  return (
    <View style={styles.row}>
      <Pressable
        testID="composer-import-agent-pill"
        accessibilityRole="button"
        accessibilityLabel={title}
        hitSlop={COMPOSER_PILL_HIT_SLOP}
        onPress={onPress}
        style={({ hovered, pressed }) => [
          composerPillStyles.body,
          (hovered || pressed) && composerPillStyles.bodyActive,
        ]}
      >
        <ThemedIcon icon={PackagePlus} size={14} color={foregroundMuted} />
        <Text numberOfLines={1} style={composerPillStyles.label}>
          {title}
        </Text>
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create(({ spacing }) => {
  // As high over the composer as the pills of the agent that takes its place, whatever gap there is already.
  const addToGap = (clearance: number) => clearance + spacing[2] - spacing[3];
  return {
    row: {
      flexDirection: "row",
      marginBottom: { xs: addToGap(COMPOSER_PILL_CLEARANCE.compact), md: addToGap(COMPOSER_PILL_CLEARANCE.wide) },
    },
  };
});
