import type { CompactTimeAgo } from "@/base/compact-time-ago";

const steps = [
  { size: 60_000, name: "m", resolution: "minute" },
  { size: 3_600_000, name: "h", resolution: "hour" },
  { size: 86_400_000, name: "d", resolution: "day" },
  { size: 30 * 86_400_000, name: "mo", resolution: "day" },
  { size: 365 * 86_400_000, name: "y", resolution: "day" },
] as const;

/** How long ago something was said, as forges write it: "3d ago", "2mo ago". */
export function describeAge(date: Date, now = Date.now()): CompactTimeAgo {
  const elapsed = now - date.getTime();
  const step = steps.findLast(({ size }) => elapsed >= size);
  if (!step) return { label: "just now", resolution: "minute" };
  return { label: `${Math.floor(elapsed / step.size)}${step.name} ago`, resolution: step.resolution };
}

export const formatAge = (createdAt: number, now?: number): string => describeAge(new Date(createdAt), now).label;
