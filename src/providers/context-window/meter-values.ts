import { clampPct } from "../usage/usage-figures";

const isKnown = (tokens: number | null | undefined): tokens is number => Number.isFinite(tokens);

/** Not limited to 100: an agent can have more than its window holds. Null while nothing is known. */
export function getUsagePercentage(maxTokens: number | null, usedTokens: number | null): number | null {
  if (!isKnown(maxTokens) || !isKnown(usedTokens) || maxTokens <= 0 || usedTokens < 0) return null;
  return (usedTokens / maxTokens) * 100;
}

export type MeterTone = "calm" | "warning" | "danger";

export function getMeterTone(percentage: number): MeterTone {
  const clamped = clampPct(percentage);
  return clamped > 90 ? "danger" : clamped >= 70 ? "warning" : "calm";
}

export interface MeterGeometry {
  svgSize: number;
  center: number;
  radius: number;
  strokeWidth: number;
  circumference: number;
}

export function getMeterGeometry(showPercentage: boolean, glyphSize?: number | null): MeterGeometry {
  const svgSize = showPercentage ? 12 : (glyphSize ?? 14);
  const radius = svgSize / 2 - 1;
  const strokeWidth = showPercentage ? 1.75 : 2;
  return { svgSize, center: svgSize / 2, radius, strokeWidth, circumference: 2 * Math.PI * radius };
}

/** Small sums keep their cents' fractions. Null where there is nothing to say. */
export function formatSessionCost(cost: number | null | undefined): string | null {
  if (!isKnown(cost) || cost <= 0) return null;
  return `$${cost.toFixed(cost < 0.01 ? 4 : 2)}`;
}
