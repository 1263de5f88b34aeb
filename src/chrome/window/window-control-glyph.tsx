/*
 * Draws a window button's symbol as a stroked path, chosen by kind and scaled from a 16 by 16 box
 * to the wanted size.
 */
import { useUnistyles } from "react-native-unistyles";
import { Path, Svg } from "@/ui/plain-svg";
import type { IconColor } from "@/ui/themed-icon";

export type WindowControlKind = "minimize" | "maximize" | "restore" | "close";

/** In a box of 16 by 16. */
const lines: Record<WindowControlKind, string> = {
  minimize: "M3 8H13",
  maximize: "M3.5 3.5h9v9h-9z",
  restore: "M5.5 3.5h7v7h-7zM3.5 5.5v7M3 12.5h7.5",
  close: "M4 4l8 8M12 4l-8 8",
};

interface Props {
  kind: WindowControlKind;
  color: IconColor;
  size: number;
  strokeWidth: number;
}

/**
 * The colour is a function of the theme's colours, resolved here on each render. The stroke width
 * counts in box units, so it grows with the size.
 */
export function WindowControlGlyph({ kind, color, size, strokeWidth }: Props) {
  const { colors } = useUnistyles().theme;
  return (
    <Svg width={size} height={size} viewBox="0 0 16 16" fill="none" style={{ flexShrink: 0 }}>
      <Path d={lines[kind]} stroke={color(colors)} strokeWidth={strokeWidth} />
    </Svg>
  );
}
