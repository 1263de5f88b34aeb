import type { ReactNode } from "react";
import { Pressable, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useHasFinePointer } from "@/device/has-fine-pointer";
import { X } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { AttachmentFrame } from "./attachment-frame";

interface Props {
  onOpen: () => void;
  onRemove: () => void;
  openAccessibilityLabel: string;
  removeAccessibilityLabel: string;
  disabled?: boolean;
  testID?: string;
  /** An AttachmentLabel or an AttachmentThumbnail. */
  children: ReactNode;
}

/** The tile of an attachment that can be taken away again. Its button stands out over the upper left corner. */
export function AttachmentPill(props: Props) {
  const { onOpen, onRemove, openAccessibilityLabel, removeAccessibilityLabel, disabled = false, children } = props;
  const canHover = useHasFinePointer();
  const isQuiet = !useIsCompactFormFactor() && canHover;
  return (
    <View testID={props.testID}>
      <AttachmentFrame onPress={onOpen} accessibilityLabel={openAccessibilityLabel} disabled={disabled}>
        {children}
      </AttachmentFrame>
      <Pressable
        role="button"
        aria-label={removeAccessibilityLabel}
        disabled={disabled}
        onPress={onRemove}
        style={[styles.remove, isQuiet && styles.quiet]}
      >
        <View style={styles.circle}>
          <ThemedIcon icon={X} size={12} color={foregroundMuted} />
        </View>
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors }) => ({
  // The area for a finger is larger than the visible button and lies mostly outside the tile: a press on the middle
  // of a small picture is meant to open it. `overflow` cuts off what a page by itself adds around every control.
  remove: {
    position: "absolute",
    top: { xs: -24, md: -8 },
    left: { xs: -24, md: -8 },
    zIndex: 1,
    width: { xs: 44, md: 24 },
    height: { xs: 44, md: 24 },
    paddingTop: { xs: 16, md: 0 },
    paddingLeft: { xs: 16, md: 0 },
    borderRadius: borderRadius.full,
    overflow: "hidden",
  },
  circle: {
    width: 24,
    height: 24,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: borderRadius.full,
    backgroundColor: colors.surface2,
  },
  // Seen while the pointer is on the tile, or the keyboard on the button. Phones and tablets always show it.
  quiet: {
    _web: {
      opacity: 0,
      pointerEvents: "none",
      "_is(:hover > *, :focus-visible)": { opacity: 1, pointerEvents: "auto" },
    },
  },
}));
