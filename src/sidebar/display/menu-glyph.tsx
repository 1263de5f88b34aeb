import type { ComponentType } from "react";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

/** An icon before a menu item's text. */
export function menuGlyph(icon: ComponentType<{ size: number; color: string }>) {
  return <ThemedIcon icon={icon} size={ICON_SIZE.sm} color={foregroundMuted} />;
}
