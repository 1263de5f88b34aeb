import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { composerPillStyles } from "@/ui/composer-track/pill-styles";
import { PackagePlus } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

/** So that a finger finds it. */
const TOUCH_SLOP = 6;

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
        hitSlop={TOUCH_SLOP}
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

const styles = StyleSheet.create({ row: { flexDirection: "row" } });
