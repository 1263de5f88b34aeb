/*
 * Draws a profile's icon from the strings stored for it. Both are first narrowed by the resolvers,
 * then the colour is worked out for the current theme, so the same profile can look different in
 * light and dark.
 */
import { useUnistyles } from "react-native-unistyles";
import { Star } from "@/ui/icons";
import { ICON_SIZE } from "@/ui/theme/scales";
import { identityForeground } from "@/ui/theme/identity-colors";
import type { Theme } from "@/ui/theme/themes";
import {
  agentProfileIcons,
  resolveAgentProfileColor,
  resolveAgentProfileIconKey,
  type AgentProfileColor,
} from "./agent-profile-appearance";

export function agentProfileColor(color: AgentProfileColor, { colors, colorScheme }: Theme): string {
  return color === "none" ? colors.foregroundMuted : identityForeground(color, colorScheme);
}

interface Props {
  icon?: string | null;
  color?: string | null;
  size?: number;
}

/** A profile's icon in the profile's colour, both as the host keeps them. */
export function AgentProfileGlyph({ icon, color, size = ICON_SIZE.md }: Props) {
  const { theme } = useUnistyles();
  const key = resolveAgentProfileIconKey(icon);
  // The star is not among the icons to choose from, so it can't be mistaken for a chosen one.
  const Icon = key ? agentProfileIcons[key] : Star;
  return <Icon size={size} color={agentProfileColor(resolveAgentProfileColor(color), theme)} />;
}
