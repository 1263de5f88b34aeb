/*
 * Shows a line of text with an icon and puts a string on the clipboard when pressed. A successful
 * copy keeps that string in state, which turns the icon into a check mark and lights the line
 * until a timer clears it; a failed copy raises a toast and leaves the state alone.
 */
import { useEffect, useRef, useState, type ComponentType } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { copyText } from "@/device/clipboard";
import { Check, Copy } from "@/ui/icons";
import { useToast } from "@/ui/overlays/toast";
import { foreground, foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

/** How long a copied line says so. */
const COPIED_MS = 2000;

interface Props {
  icon: ComponentType<{ size: number; color: string }>;
  text: string;
  /** What gets onto the clipboard, which may be longer. */
  copiedText: string;
  label: string;
  testID: string;
}

/** A line that a press copies. */
export function CopyableFact({ icon, text, copiedText, label, testID }: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  // By its text: the line may speak of another workspace a moment later.
  const [lastCopied, setLastCopied] = useState<string | null>(null);
  // Derived on each render: if `copiedText` goes from `/a` to `/b` within the two seconds, the
  // check mark disappears without any reset.
  const isCopied = lastCopied === copiedText;
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // The ref is read when the cleanup runs, so unmounting stops the latest timer, not the one known
  // at the first render.
  useEffect(() => () => clearTimeout(timer.current), []);
  async function copy(): Promise<void> {
    try {
      await copyText(copiedText);
    } catch {
      toast.error(t("common.errors.unableToCopy"));
      return;
    }
    setLastCopied(copiedText);
    // Without this, a second press would be cut short by the first one's timer: after copies at 0
    // and 1500 ms the mark would go at 2000 instead of 3500.
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setLastCopied(null), COPIED_MS);
  }
  return (
    <Pressable role="button" aria-label={label} hitSlop={4} style={styles.line} onPress={() => void copy()}>
      {({ hovered = false }: { hovered?: boolean }) => {
        const isLit = isCopied || hovered;
        return (
          <>
            <ThemedIcon
              icon={isCopied ? Check : hovered ? Copy : icon}
              size={12}
              color={isLit ? foreground : foregroundMuted}
            />
            <Text numberOfLines={1} testID={testID} style={[styles.text, isLit && styles.lit]}>
              {text}
            </Text>
          </>
        );
      }}
    </Pressable>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  line: { flexDirection: "row", alignItems: "center", gap: spacing[1.5] },
  text: { flexShrink: 1, color: colors.foregroundMuted, ...text.caption },
  lit: { color: colors.foreground },
}));
