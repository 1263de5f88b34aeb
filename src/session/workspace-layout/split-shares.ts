/** No pane gets smaller than this share of its group. */
export const MIN_SPLIT_SIZE = 0.1;

/** One share for each child, together 1. What is missing or no share counts as much as a whole. */
export function normalizeSizes(sizes: readonly unknown[], count: number): number[] {
  const shares = Array.from({ length: count }, (_, index) => {
    const share = sizes[index];
    return typeof share === "number" && Number.isFinite(share) && share > 0 ? share : 1;
  });
  const sum = shares.reduce((total, share) => total + share, 0);
  return shares.map((share) => share / sum);
}

/** The same with a least size: what is too small is raised to it, and the others give of theirs in proportion. */
export function clampNormalizedSizes(sizes: readonly number[]): number[] {
  const shares = normalizeSizes(sizes, sizes.length);
  if (shares.length * MIN_SPLIT_SIZE > 1) return normalizeSizes([], shares.length);
  const raised = new Set<number>();
  for (;;) {
    const rest = 1 - raised.size * MIN_SPLIT_SIZE;
    const sum = shares.reduce((total, share, index) => (raised.has(index) ? total : total + share), 0);
    const scaled = shares.map((share, index) => (raised.has(index) ? MIN_SPLIT_SIZE : (share / sum) * rest));
    const tooSmall = scaled.flatMap((share, index) => (share < MIN_SPLIT_SIZE && !raised.has(index) ? [index] : []));
    if (tooSmall.length === 0) return normalizeSizes(scaled, scaled.length);
    tooSmall.forEach((index) => raised.add(index));
  }
}
