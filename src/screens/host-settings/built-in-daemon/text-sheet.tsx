/*
 * Shows a block of selectable monospace text in a modal sheet, with an optional hint above it. The
 * sheet keeps no state of its own: visibility, closing, snap points and footer go from the caller
 * to AdaptiveModalSheet unchanged, while the title becomes its header.
 */
import type { ReactNode } from "react";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { CODE_SURFACE_DATASET } from "@/ui/controls/code-surface-dataset";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import type { AdaptiveModalSheetProps } from "@/ui/sheets/adaptive-modal-sheet-props";

interface Props extends Pick<AdaptiveModalSheetProps, "visible" | "onClose" | "snapPoints" | "footer"> {
  title: string;
  /** Above the text. */
  hint?: ReactNode;
  text: string;
}

/** What a program has written, to be read and copied. */
export function TextSheet({ title, hint, text, ...sheet }: Props) {
  return (
    <AdaptiveModalSheet {...sheet} header={{ title }}>
      {hint && <Text style={styles.hint}>{hint}</Text>}
      <Text selectable dataSet={CODE_SURFACE_DATASET} style={styles.text}>
        {text}
      </Text>
    </AdaptiveModalSheet>
  );
}

/**
 * The mono family comes after the spread of text.code, so it wins over a family that the preset
 * may hold.
 */
const styles = StyleSheet.create(({ colors, fontFamily, text }) => ({
  hint: { color: colors.foregroundMuted, ...text.caption },
  text: { color: colors.foregroundMuted, ...text.code, fontFamily: fontFamily.mono },
}));
