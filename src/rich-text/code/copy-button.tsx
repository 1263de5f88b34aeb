/*
 * Copies what `getCode` returns at the moment of the press, then shows a check mark and another
 * label for 1.5 seconds. The `copied` state drives both, and one timer in a ref takes it back. The
 * button stays mounted while hidden, so it can still take the focus, which brings it into sight.
 */
import { memo, useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Pressable } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { copyText } from "@/device/clipboard";
import { Check, Copy } from "@/ui/icons";
import { foreground, foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { markdownCopyDataSet } from "../markdown/markdown-copy";

interface Props {
  /** What to copy; nothing happens when it is empty. */
  getCode: () => string;
  visible: boolean;
}

/** Lies over the top right corner of what it copies, and says so for a moment once it has. */
export const CopyButton = memo(function CopyButton({ getCode, visible }: Props) {
  const { t } = useTranslation();
  const [copied, setCopied] = useState(false);
  const [focused, setFocused] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // A timer that is still running must not set state once the button is gone.
  useEffect(() => () => clearTimeout(timer.current), []);

  const copy = async () => {
    const code = getCode();
    if (!code) return;
    try {
      await copyText(code);
    } catch {
      return; // The button goes on offering it.
    }
    setCopied(true);
    // A second press starts the time anew: after presses at 0 and 1000 ms the label goes back at
    // 2500, not at 1500.
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setCopied(false), 1500);
  };

  // `hidden` only makes it transparent and deaf to the pointer, so someone on a keyboard can reach
  // it without hovering over the block.
  const shown = visible || focused;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={t(copied ? "message.actions.copied" : "message.actions.copyCode")}
      dataSet={markdownCopyDataSet.ignore}
      hitSlop={8}
      onPress={copy}
      onFocus={() => setFocused(true)}
      onBlur={() => setFocused(false)}
      style={[styles.button, !shown && styles.hidden]}
    >
      {({ hovered }: { hovered?: boolean }) => (
        <ThemedIcon icon={copied ? Check : Copy} size={14} color={hovered ? foreground : foregroundMuted} />
      )}
    </Pressable>
  );
});

const styles = StyleSheet.create(({ borderRadius, colors, spacing }) => ({
  button: {
    position: "absolute",
    top: spacing[2],
    right: spacing[2],
    padding: spacing[1],
    borderRadius: borderRadius.md,
    backgroundColor: colors.surface2,
  },
  hidden: { opacity: 0, pointerEvents: "none" },
}));
