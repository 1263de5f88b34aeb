const units = ["", "k", "m", "b", "t"];

/** At most one digit after the point: 999, 1.2k, 15k. By hand, since not every phone's `Intl` knows the short form. */
export function formatDiffCount(count: number): string {
  let unit = 0;
  let tenths = Math.round(count) * 10;
  while (tenths >= 10_000 && unit < units.length - 1) {
    unit += 1;
    tenths = Math.round((count * 10) / 1000 ** unit);
  }
  return `${tenths / 10}${units[unit]}`;
}
