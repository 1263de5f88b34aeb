import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useComposerKeyboardScope } from "@/ui/keyboard/composer-keyboard-scope";
import { formatShortcut } from "@/ui/keyboard/format-shortcut";
import { getShortcutOs } from "@/ui/keyboard/shortcut-os";
import { useKeyboardShortcutsAvailable } from "@/ui/keyboard/use-keyboard-shortcuts-available";
import { useShortcutKeys } from "@/ui/shortcuts/use-shortcut-keys";

/** How to get into the field by keyboard, where there is room for it beside the placeholder. */
export function FocusHint({ placeholder }: { placeholder: string | undefined }) {
  const { t } = useTranslation();
  const { isActiveComposer } = useComposerKeyboardScope();
  const isAvailable = useKeyboardShortcutsAvailable();
  const keys = useShortcutKeys("focus-message-input")?.[0];
  if (!isActiveComposer || !isAvailable || !keys) return null;
  return (
    <View aria-hidden style={styles.line}>
      <Text style={styles.placeholder}>{placeholder}</Text>
      <Text style={styles.hint}>
        {t("composer.input.focusHint", { shortcut: formatShortcut(keys, getShortcutOs()) })}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  line: {
    position: "absolute",
    top: 0,
    left: 0,
    right: 0,
    // What does not fit beside the placeholder goes to a second line, which is cut off.
    height: text.caption.lineHeight,
    overflow: "hidden",
    flexDirection: "row",
    flexWrap: "wrap",
    justifyContent: "space-between",
    pointerEvents: "none",
  },
  /** Hidden, since the field shows its own placeholder. */
  placeholder: { opacity: 0, ...text.content },
  hint: { paddingLeft: spacing[2], color: colors.foregroundMuted, ...text.caption },
}));
