import type { ViewStyle } from "react-native";

const MAX_SIZE = 400;

interface DesktopFrame {
  desktopMinWidth?: number;
  /** Exactly as wide as the anchor, or as the minimum where that is more. */
  desktopLockWidth: boolean;
  /** The anchor's width, once measured. */
  referenceWidth?: number;
  desktopFixedHeight?: number;
  /** Gives way to the fixed one. */
  desktopMinHeight?: number;
  desktopPositionStyle: ViewStyle;
  shouldHideDesktopContent: boolean;
  /** What the window has room for, once measured. */
  availableHeight?: number;
}

export function buildDesktopFrameStyle({
  desktopMinWidth = 0,
  desktopLockWidth,
  referenceWidth = 200,
  desktopFixedHeight,
  desktopMinHeight = 0,
  desktopPositionStyle,
  shouldHideDesktopContent,
  availableHeight = Infinity,
}: DesktopFrame): ViewStyle {
  const width = Math.max(desktopMinWidth, referenceWidth);
  return {
    position: "absolute",
    minWidth: width,
    maxWidth: desktopLockWidth ? width : Math.max(MAX_SIZE, width),
    // A fixed height gives way too: a minimum would win over the maximum and push the end out of the window.
    minHeight: Math.min(desktopFixedHeight ?? desktopMinHeight, availableHeight),
    maxHeight: Math.min(desktopFixedHeight ?? MAX_SIZE, availableHeight),
    ...desktopPositionStyle,
    opacity: shouldHideDesktopContent ? 0 : 1,
  };
}
