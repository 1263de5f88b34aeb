import { useTranslation } from "react-i18next";
import { Pressable, StyleSheet } from "react-native";

/** Takes the presses beside a surface, also of those who do not see where that ends. */
export function SurfaceBackdrop({ onPress }: { onPress: (() => void) | undefined }) {
  const { t } = useTranslation();
  return (
    <Pressable accessibilityLabel={t("common.actions.dismiss")} onPress={onPress} style={StyleSheet.absoluteFill} />
  );
}
