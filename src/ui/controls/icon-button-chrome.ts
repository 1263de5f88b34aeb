/*
 * Works out the frame, the glyph size and the lit or dimmed look of icon buttons. Size and
 * `compact` choose frame and glyph alike, and `compact` counts for small buttons only. The small
 * frames take their width from the same function that callers can ask for the number.
 */
import type { StyleProp, ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ICON_SIZE } from "../theme/scales";
import type { Theme } from "../theme/themes";
import { HEADER_CONTROL_HEIGHT } from "./control-geometry";

/** For `uniProps` of an icon that the style runtime wraps. */
export const mutedIconColorMapping = ({ colors }: Theme) => ({ color: colors.foregroundMuted });

export type IconButtonChromeSize = "small" | "large";

interface IconButtonChrome {
  size: IconButtonChromeSize;
  state?: { active?: boolean; hovered?: boolean; pressed?: boolean; open?: boolean };
  /** A small button that fingers can hit. */
  compact?: boolean;
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** How every bare icon button looks, at rest and lit. */
export function iconButtonChromeStyle({ size, state, compact, disabled, style }: IconButtonChrome) {
  const isLit = state && (state.active || state.hovered || state.pressed || state.open);
  // Later entries win: the caller's style can change the frame, but the lit background and the
  // disabled opacity still override it.
  return [iconButtonChromeFrameStyle(size, compact), style, isLit && styles.lit, disabled && styles.disabled];
}

export function iconButtonChromeFrameStyle(size: IconButtonChromeSize, compact = false) {
  if (size === "large") return styles.large;
  return compact ? styles.smallCompact : styles.small;
}

/**
 * Goes with the frame of the same size: a compact glyph of 18 in a frame of 32 leaves 7 on each
 * side.
 */
export function iconButtonChromeGlyphSize(size: IconButtonChromeSize, compact = false): number {
  if (size === "large") return ICON_SIZE.md;
  return compact ? 18 : ICON_SIZE.sm;
}

export function smallIconButtonChromeFrameSize(compact = false): number {
  return compact ? 32 : 20;
}

const styles = StyleSheet.create((theme) => {
  const frame = {
    padding: 0,
    borderRadius: theme.borderRadius.md,
    alignItems: "center",
    justifyContent: "center",
    flexShrink: 0,
  } as const;
  const square = (size: number) => ({ ...frame, width: size, height: size });
  // The keys are breakpoints: 32 on narrow screens, the header's control height from `md` up. A
  // large button therefore has no single frame size.
  const header = { xs: 32, md: HEADER_CONTROL_HEIGHT };
  return {
    large: { ...frame, width: header, height: header },
    small: square(smallIconButtonChromeFrameSize()),
    smallCompact: square(smallIconButtonChromeFrameSize(true)),
    lit: { backgroundColor: theme.colors.interactionHighlight },
    disabled: { opacity: theme.opacity[50] },
  };
});
