/*
 * Decides how a feature's control looks: its icon's colour by id and state, and its tooltip, for
 * which the label steps in.
 */
import type { AgentFeature } from "@/protocol/agent-records";
import { foregroundMuted, type IconColor } from "@/ui/themed-icon";
import { FAST_MODE_FEATURE_ID, PLAN_MODE_FEATURE_ID } from "./planning-modes";

/** Of the features that everybody should notice while they are on. */
const highlights = new Map<string, IconColor>([
  [FAST_MODE_FEATURE_ID, (colors) => colors.statusDotWarning],
  ["auto_accept", (colors) => colors.statusDotSuccess],
  [PLAN_MODE_FEATURE_ID, (colors) => colors.statusDotRunning],
]);

export function getFeatureIconColor(featureId: string, isOn: boolean): IconColor {
  // A feature that is off, or on but not in the map, gets the muted colour.
  return (isOn && highlights.get(featureId)) || foregroundMuted;
}

export function getFeatureTooltip({ tooltip, label }: Pick<AgentFeature, "tooltip" | "label">): string {
  return tooltip ?? label;
}
