function clamp(value: number, least: number, most: number): number {
  return Math.min(most, Math.max(least, value));
}

/** How long the light takes to cross a running row's texts: short ones take no time at all. */
export function getShimmerSeconds(label: string, secondaryLabel = ""): number {
  const length = label.trim().length + secondaryLabel.trim().length;
  return clamp(1.25 + 0.008 * length - (length <= 12 ? 0.25 : 0), 1, 2.3);
}

/** How wide the light is, in a row of this width. */
export function getShimmerPeakWidth(rowWidth: number): number {
  return clamp(0.28 * rowWidth, 32, 120);
}
