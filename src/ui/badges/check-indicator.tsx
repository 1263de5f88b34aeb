import Svg, { Circle, Path } from "react-native-svg";
import { useUnistyles } from "react-native-unistyles";

interface Checks {
  state: "passed" | "failed" | "running";
  completed: number;
  total: number;
}

/** The share that is done, in whole quarters. */
export function toFilledQuarters({ completed, total }: Pick<Checks, "completed" | "total">): number {
  return total === 0 ? 0 : Math.floor((completed / total) * 4) / 4;
}

const PIE_RADIUS = 7;

/** A part of a disc that begins at the top and goes clockwise. */
function drawSector(share: number): string {
  const angle = share * 2 * Math.PI;
  const x = 12 + PIE_RADIUS * Math.sin(angle);
  const y = 12 - PIE_RADIUS * Math.cos(angle);
  return `M12 12 L12 ${12 - PIE_RADIUS} A${PIE_RADIUS} ${PIE_RADIUS} 0 ${share > 0.5 ? 1 : 0} 1 ${x} ${y} Z`;
}

const signs = { passed: "M8 12.5 L11 15.5 L16.5 9", failed: "M8.5 8.5 L15.5 15.5 M15.5 8.5 L8.5 15.5" };

/** How the checks of a pull request go, as a small ring. */
export function CheckIndicator({ size, ...checks }: Checks & { size: number }) {
  const { colors } = useUnistyles().theme;
  const { state } = checks;
  const color = { passed: colors.statusSuccess, failed: colors.statusDanger, running: colors.statusWarning }[state];
  const line = { stroke: color, strokeWidth: 2, fill: "none" };
  const share = toFilledQuarters(checks);
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24">
      <Circle cx={12} cy={12} r={11} {...line} />
      {state !== "running" && <Path d={signs[state]} {...line} strokeLinecap="round" strokeLinejoin="round" />}
      {state === "running" && share > 0 && <Path d={drawSector(Math.min(share, 0.999))} fill={color} />}
    </Svg>
  );
}
