import { useTranslation } from "react-i18next";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useComposerKeyboardScope } from "@/ui/keyboard/composer-keyboard-scope";
import { formatShortcut } from "@/ui/keyboard/format-shortcut";
import { getShortcutOs } from "@/ui/keyboard/shortcut-os";
import { useKeyboardShortcutsAvailable } from "@/ui/keyboard/use-keyboard-shortcuts-available";
import { useShortcutKeys } from "@/ui/shortcuts/use-shortcut-keys";

/** How to get into the field by keyboard. */
export function FocusHint() {
  const { t } = useTranslation();
  const { isActiveComposer } = useComposerKeyboardScope();
  const isAvailable = useKeyboardShortcutsAvailable();
  const keys = useShortcutKeys("focus-message-input")?.[0];
  if (!isActiveComposer || !isAvailable || !keys) return null;
  return (
    <Text aria-hidden style={styles.hint}>
      {t("composer.input.focusHint", { shortcut: formatShortcut(keys, getShortcutOs()) })}
    </Text>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  hint: {
    position: "absolute",
    top: 0,
    right: 0,
    pointerEvents: "none",
    // In a narrow pane it lies over the placeholder.
    paddingLeft: spacing[2],
    color: colors.foregroundMuted,
    backgroundColor: colors.surface1,
    ...text.caption,
  },
}));
