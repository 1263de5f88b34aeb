/*
 * Lets an icon take its colour from the current theme through a function that picks it, so the
 * caller need not read the theme itself.
 */
import type { ComponentType } from "react";
import type { Theme } from "./theme/themes";
import { useThemeWhileActive } from "./theme/use-theme-while-active";

export type IconColor = (colors: Theme["colors"]) => string;

export const foreground: IconColor = (colors) => colors.foreground;
export const foregroundMuted: IconColor = (colors) => colors.foregroundMuted;
export const accentForeground: IconColor = (colors) => colors.accentForeground;

export interface ThemedIconProps {
  icon: ComponentType<{ size: number; color: string }>;
  size: number;
  /**
   * Called with the new colours at each draw, so it should pick a colour and do nothing else.
   */
  color: IconColor;
}

/** An icon whose colour follows the theme. */
export function ThemedIcon({ icon: Icon, size, color }: ThemedIconProps) {
  return <Icon size={size} color={color(useThemeWhileActive().colors)} />;
}
