/*
 * Turns a check's presentation into a coloured icon. Two tables do the work: the presentation
 * picks the glyph directly, and its tone, worked out elsewhere, picks the colour. Both are records
 * over the full union, so a new presentation or tone does not compile until it has an entry.
 */
import type { ComponentType } from "react";
import Svg, { Circle, Path } from "react-native-svg";
import {
  getCheckPresentationTone,
  type CheckPresentation,
  type CheckTone,
} from "@/replica/checkout/check-presentation";
import { CircleCheck, CircleDot, CircleSlash, CircleX } from "@/ui/icons";
import { foregroundMuted, ThemedIcon, type IconColor } from "@/ui/themed-icon";

/**
 * A toothed outline around (7, 7), followed by a small circle at its centre. The even-odd fill
 * turns that circle into a hole.
 */
const cog =
  "M6.22 4.47L6.41 3.55L7.59 3.55L7.78 4.47L8.24 4.66L9.02 4.14L9.86 4.98L9.34 5.76L9.53 6.22L10.45 6.41L10.45 7.59L9.53 7.78L9.34 8.24L9.86 9.02L9.02 9.86L8.24 9.34L7.78 9.53L7.59 10.45L6.41 10.45L6.22 9.53L5.76 9.34L4.98 9.86L4.14 9.02L4.66 8.24L4.47 7.78L3.55 7.59L3.55 6.41L4.47 6.22L4.66 5.76L4.14 4.98L4.98 4.14L5.76 4.66ZM7 5.8a1.2 1.2 0 1 0 0 2.4a1.2 1.2 0 1 0 0-2.4Z";

interface IconProps {
  size?: number;
  color?: string;
}

/** Has to be started by hand. */
export function ManualStatusIcon({ size = 16, color = "currentColor" }: IconProps) {
  // The view runs from -0.5 to 14.5, which puts the centre at 7. The ring reaches 6.25 plus half
  // its stroke, 6.875 in all, so it is not clipped at the edge.
  return (
    <Svg width={size} height={size} viewBox="-0.5 -0.5 15 15">
      <Circle cx={7} cy={7} r={6.25} strokeWidth={1.25} stroke={color} fill="none" />
      <Path d={cog} fill={color} fillRule="evenodd" />
    </Svg>
  );
}

/**
 * Failure and warning share a cross, so only the colour can tell them apart.
 */
const glyphs: Record<CheckPresentation, ComponentType<{ size: number; color: string }>> = {
  success: CircleCheck,
  failure: CircleX,
  warning: CircleX,
  actionRequired: ManualStatusIcon,
  manual: ManualStatusIcon,
  pending: CircleDot,
  ignored: CircleSlash,
};

const checkToneColors: Record<CheckTone, IconColor> = {
  success: (colors) => colors.statusSuccess,
  danger: (colors) => colors.statusDanger,
  warning: (colors) => colors.statusWarning,
  muted: foregroundMuted,
};

/** How a check went, at a glance. */
export function CheckPresentationIcon({ presentation, size }: { presentation: CheckPresentation; size: number }) {
  const color = checkToneColors[getCheckPresentationTone(presentation)];
  return <ThemedIcon icon={glyphs[presentation]} size={size} color={color} />;
}
