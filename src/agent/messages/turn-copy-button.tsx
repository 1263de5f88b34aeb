import { memo, useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import {
  getDefaultMarkdownClipboardEnvironment,
  writeMarkdownToRichClipboard,
} from "@/rich-text/markdown/rich-clipboard";
import { Check, Copy } from "@/ui/icons";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foreground, foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

const COPIED_MS = 1500;

interface Props {
  /** Asked when it is pressed. */
  getContent: () => string;
  containerStyle?: StyleProp<ViewStyle>;
  accessibilityLabel?: string;
  copiedAccessibilityLabel?: string;
}

/** Copies markdown, and says so for a moment. */
export const TurnCopyButton = memo(function TurnCopyButton({
  getContent,
  containerStyle,
  accessibilityLabel,
  copiedAccessibilityLabel,
}: Props) {
  const { t } = useTranslation();
  const [isCopied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const isMounted = useRef(false);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
      clearTimeout(timer.current);
    };
  }, []);

  const copy = async () => {
    const text = getContent();
    if (!text) return;
    try {
      await writeMarkdownToRichClipboard(text, getDefaultMarkdownClipboardEnvironment());
    } catch {
      return;
    }
    if (!isMounted.current) return;
    setCopied(true);
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setCopied(false), COPIED_MS);
  };

  const label = isCopied
    ? (copiedAccessibilityLabel ?? t("message.actions.copied"))
    : (accessibilityLabel ?? t("message.actions.copyTurn"));
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      hitSlop={11}
      onPress={() => void copy()}
      style={[styles.button, containerStyle]}
    >
      {({ hovered }: { hovered?: boolean }) => (
        <ThemedIcon icon={isCopied ? Check : Copy} size={ICON_SIZE.sm} color={hovered ? foreground : foregroundMuted} />
      )}
    </Pressable>
  );
});

const styles = StyleSheet.create(({ borderRadius, spacing }) => ({
  button: {
    alignSelf: "flex-start",
    padding: spacing[2],
    paddingTop: 0,
    marginTop: spacing[2],
    borderRadius: borderRadius.md,
  },
}));
