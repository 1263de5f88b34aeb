/*
 * Gathers the theme, host and layout that plugin components receive, and narrows the app's own
 * theme to the colors plugins may see. A host without a profile label is shown by its server id.
 */
import { Platform } from "react-native";
import { useUnistyles } from "react-native-unistyles";
import { useHostProfile } from "@/host-runtime/use-hosts";
import type { Theme } from "@/ui/theme/themes";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import type { PluginHostInfo, PluginLayout, PluginTheme } from "../records/component-props";

/**
 * Colors are copied by name, so a new theme color reaches plugins only once it is listed here.
 */
export function toPluginTheme({ colors }: Pick<Theme, "colors">): PluginTheme {
  return {
    colors: {
      surface0: colors.surface0,
      surface1: colors.surface1,
      surface2: colors.surface2,
      border: colors.border,
      foreground: colors.foreground,
      foregroundMuted: colors.foregroundMuted,
      accent: colors.accent,
      accentForeground: colors.accentForeground,
      statusSuccess: colors.statusSuccess,
      statusWarning: colors.statusWarning,
      statusDanger: colors.statusDanger,
    },
  };
}

/** What all components of plugins get. */
export function usePluginProps(serverId: string): { theme: PluginTheme; host: PluginHostInfo; layout: PluginLayout } {
  // Two more hooks are called inside the object below; they too run on every render, in the same
  // order.
  const compact = useIsCompactFormFactor();
  return {
    theme: toPluginTheme(useUnistyles().theme),
    host: { id: serverId, label: useHostProfile(serverId)?.label ?? serverId },
    layout: { compact, platform: Platform.OS as PluginLayout["platform"] },
  };
}
