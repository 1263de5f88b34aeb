/*
 * Draws the summary of the checks as a ring: a full circle as background, and over it one dashed
 * circle per status, with dash and offset from `buildSegments`. Without checks only the background
 * remains.
 */
import { View } from "react-native";
import Svg, { Circle } from "react-native-svg";
import type { CheckPresentation } from "@/replica/checkout/check-presentation";
import type { Theme } from "@/ui/theme/themes";
import { useThemeWhileActive } from "@/ui/theme/use-theme-while-active";
import { buildSegments, RING_LENGTH, RING_RADIUS } from "./ring-segments";
import type { ChecksSummary } from "./summarize-checks";

/**
 * A `Record`, so a status without a colour fails to compile. Statuses that share a colour still
 * get separate arcs.
 */
const colorNames: Record<CheckPresentation, keyof Theme["colors"] & `${"status" | "foreground"}${string}`> = {
  actionRequired: "statusWarning",
  warning: "statusWarning",
  pending: "statusWarning",
  failure: "statusDanger",
  manual: "foregroundMuted",
  success: "statusSuccess",
  ignored: "foregroundExtraMuted",
};

/**
 * Shared by background and arcs so that they lie exactly on one another. Radius 8.5 plus half the
 * stroke, 1.5, makes 10, which just fills the 20 by 20 view box.
 */
const circle = { cx: 10, cy: 10, r: RING_RADIUS, fill: "none", strokeWidth: 3 };

/** How large a share of the checks went how. */
export function ChecksRing({ summary, size }: { summary: ChecksSummary; size: number }) {
  const { colors } = useThemeWhileActive();
  // One failing and three successful checks on a length of about 53.4: the first dash is 13.35 - 2
  // = 11.35 at offset 0, the second 40.06 - 2 = 38.06 at 13.35. The offset is negated because a
  // positive one would shift the dash backwards.
  return (
    <View aria-hidden>
      {/* Turned, so that the first arc starts at the top. */}
      <Svg width={size} height={size} viewBox="0 0 20 20" style={{ transform: [{ rotate: "-90deg" }] }}>
        <Circle {...circle} stroke={colors.surface3} />
        {buildSegments(summary).map(({ status, dash, offset }) => (
          <Circle
            key={status}
            {...circle}
            stroke={colors[colorNames[status]]}
            strokeDasharray={[dash, RING_LENGTH - dash]}
            strokeDashoffset={-offset}
          />
        ))}
      </Svg>
    </View>
  );
}
