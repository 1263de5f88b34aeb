/*
 * Draws the Paste and Copy buttons of a terminal through one shared button that has two looks.
 * They differ when there is nothing to do: Paste stays in its place, disabled, while Copy is not
 * drawn at all. The shared button keeps track of hovering itself and learns from `Pressable`
 * whether it is pressed.
 */
import { useState } from "react";
import { Pressable, Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";

interface ActionProps {
  label: string;
  testID: string;
  disabled?: boolean;
  onPress: () => void;
  /**
   * Chooses the box, its lit colour and the label's style together.
   */
  variant: "key" | "floating";
}

export function TerminalPasteAction({ hasClipboardText, onPaste }: { hasClipboardText: boolean; onPaste: () => void }) {
  return (
    <TerminalActionButton
      label="Paste"
      testID="terminal-paste"
      variant="key"
      disabled={!hasClipboardText}
      onPress={onPaste}
    />
  );
}

export function TerminalFloatingCopyAction({ hasSelection, onCopy }: { hasSelection: boolean; onCopy: () => void }) {
  // The button is unmounted here, so a hover left over from an earlier selection does not light
  // the next one.
  if (!hasSelection) return null;
  return <TerminalActionButton label="Copy" testID="terminal-copy" variant="floating" onPress={onCopy} />;
}

/**
 * `disabled` is handed on twice: to `Pressable`, which then takes no presses, and as an aria
 * attribute for assistive technology.
 */
function TerminalActionButton({ label, testID, disabled = false, onPress, variant }: ActionProps) {
  // Needed beside `pressed` because a pointer can rest on the button without pressing it. A hover
  // that is still set when the button becomes disabled does not light it.
  const [hovered, setHovered] = useState(false);
  const isKey = variant === "key";
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      testID={testID}
      disabled={disabled}
      hitSlop={5}
      onPress={onPress}
      onHoverIn={() => setHovered(true)}
      onHoverOut={() => setHovered(false)}
      style={({ pressed }) => [
        isKey ? styles.key : styles.floating,
        !disabled && (hovered || pressed) && (isKey ? styles.keyLit : styles.floatingLit),
        disabled && styles.disabled,
      ]}
    >
      <Text style={isKey ? styles.keyLabel : styles.floatingLabel}>{label}</Text>
    </Pressable>
  );
}

/**
 * Later entries in the button's style list win, so the lit styles need to hold only the
 * background, and `disabled` fades either look.
 */
const styles = StyleSheet.create((theme) => ({
  key: {
    flex: 1,
    minWidth: 0,
    height: 34,
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: theme.spacing[1],
    borderWidth: 1,
    borderColor: theme.colors.border,
    borderRadius: theme.borderRadius.md,
    backgroundColor: theme.colors.surface1,
  },
  keyLit: { backgroundColor: theme.colors.surface2 },
  keyLabel: { ...theme.text.bodyStrong, color: theme.colors.foregroundMuted, textAlign: "center" },
  floating: {
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: theme.spacing[3],
    paddingVertical: theme.spacing[1],
    borderRadius: theme.borderRadius.lg,
    backgroundColor: "#202020",
  },
  floatingLit: { backgroundColor: "#303030" },
  floatingLabel: { ...theme.text.captionStrong, color: "#f5f5f5", textAlign: "center" },
  disabled: { opacity: 0.45 },
}));
