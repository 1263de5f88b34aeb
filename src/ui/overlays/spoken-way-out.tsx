import { useTranslation } from "react-i18next";
import { Pressable } from "react-native";
import { StyleSheet } from "react-native-unistyles";

/**
 * For a sheet or a dialog without a button that closes it: screen readers stay inside, and can't press beside it. The
 * keyboard has Escape for this.
 */
export function SpokenWayOut({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation();
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={t("common.actions.dismiss")}
      testID="way-out"
      tabIndex={-1}
      onPress={onClose}
      style={styles.unseen}
    />
  );
}

const styles = StyleSheet.create({
  // Clipped, or a finger would find the room that a page gives to every button.
  unseen: { position: "absolute", top: 0, left: 0, width: 1, height: 1, overflow: "hidden" },
});
