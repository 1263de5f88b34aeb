const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

export interface CompactTimeAgo {
  /** "now", "5m", "3h", "2d", then the day itself: "Mar 5". */
  label: string;
  /** How often the label has to be looked at again. */
  resolution: "minute" | "hour" | "day" | "static";
}

export function describeCompactTimeAgo(date: Date, now = Date.now()): CompactTimeAgo {
  const elapsed = now - date.getTime();
  if (elapsed < MINUTE) return { label: "now", resolution: "minute" };
  if (elapsed < HOUR) return { label: `${Math.floor(elapsed / MINUTE)}m`, resolution: "minute" };
  if (elapsed < DAY) return { label: `${Math.floor(elapsed / HOUR)}h`, resolution: "hour" };
  if (elapsed < 7 * DAY) return { label: `${Math.floor(elapsed / DAY)}d`, resolution: "day" };
  return { label: date.toLocaleDateString("en-US", { month: "short", day: "numeric" }), resolution: "static" };
}
