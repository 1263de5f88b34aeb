/*
 * Turns a provider's raw usage report into the texts, percentages and tones that the interface
 * shows. describeWindow and describeBalance both produce a UsageFigure: they settle the amount
 * used, format it, add a time suffix and clamp the bar. Missing numbers become a dash and
 * unreadable times drop out, so callers need no checks of their own. Durations are measured
 * against the clock at the moment of the call.
 */
import { formatTokenCount } from "@/base/format-token-count";
import type {
  ProviderUsage,
  ProviderUsageBalance,
  ProviderUsageTone,
  ProviderUsageWindow,
} from "@/protocol/provider-usage";

const MINUTE_MS = 60_000;

export const clampPct = (pct: number): number => Math.min(100, Math.max(0, pct));

export const formatPct = (pct: number): string => `${Math.round(clampPct(pct))}%`;

function formatLargestUnit(milliseconds: number): string {
  // Each step rounds down and the rest is dropped: 50 hours give 2 days, shown as 2d. Less than a
  // minute gives 0m.
  const minutes = Math.floor(milliseconds / MINUTE_MS);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  return days > 0 ? `${days}d` : hours > 0 ? `${hours}h` : `${minutes}m`;
}

/** How long it is until then. Nothing for a text that is no time. */
function relativeDuration(time: string): string | undefined {
  const left = Date.parse(time) - Date.now();
  // Date.parse gives NaN for a text that it can't read, and NaN stays NaN through the subtraction.
  if (!Number.isFinite(left)) return undefined;
  return left <= 0 ? "now" : formatLargestUnit(left);
}

export function formatResetLabel(time: string | null | undefined): string | undefined {
  const duration = time ? relativeDuration(time) : undefined;
  if (duration === undefined) return undefined;
  return duration === "now" ? "resetting now" : `resets ${duration}`;
}

export function formatAgo(time: string | null | undefined): string | undefined {
  // A missing time ends up as NaN like an unreadable one. A time slightly in the future gives a
  // negative number and reads "just now".
  const passed = Date.now() - Date.parse(time ?? "");
  if (!Number.isFinite(passed)) return undefined;
  return passed < MINUTE_MS ? "just now" : `${formatLargestUnit(passed)} ago`;
}

export function formatAmount(value: number, unit: ProviderUsageBalance["unit"]): string {
  if (unit === "usd") return `$${value.toFixed(2)}`;
  return unit === "tokens" ? formatTokenCount(value) : value.toLocaleString();
}

/** For figures that come without a tone of their own. */
export function deriveTone(pct: number | undefined): ProviderUsageTone {
  // Both borders belong to "warning": 70 and 90 are warnings, 69.9 is "default" and 90.1 is
  // "danger".
  if (pct === undefined || pct < 70) return "default";
  return pct > 90 ? "danger" : "warning";
}

/** One line about a part of a plan, and the bar below it. */
export interface UsageFigure {
  label: string;
  value: string;
  suffix: { text: string; isRisk: boolean } | undefined;
  /** Nothing: no bar at all. */
  bar: { pct: number; tone: ProviderUsageTone } | undefined;
}

export function describeWindow(window: ProviderUsageWindow): UsageFigure {
  const { label, usedPct, remainingPct, runsOutAt, shortfallPct, resetsAt } = window;
  // A reported usedPct wins over one derived from what remains. Undefined means unknown, which
  // differs from 0.
  const used = usedPct ?? (remainingPct == null ? undefined : 100 - remainingPct);
  const isRisk = runsOutAt != null && shortfallPct != null;
  // With an unreadable run-out time the filter leaves the bare words "runs out".
  const text = isRisk
    ? ["runs out", relativeDuration(runsOutAt)].filter(Boolean).join(" ")
    : formatResetLabel(resetsAt);
  // A window has a bar even when its usage is unknown: the value is then a dash and the bar stands
  // at 0.
  return {
    label,
    value: used === undefined ? "—" : formatPct(used),
    suffix: text === undefined ? undefined : { text, isRisk },
    bar: { pct: clampPct(used ?? 0), tone: window.tone ?? deriveTone(used) },
  };
}

/** A balance has no tone but the one that it comes with. */
export function describeBalance(balance: ProviderUsageBalance): UsageFigure {
  const { label, resetsAt, tone = "default" } = balance;
  const { value, pct } = resolveBalance(balance);
  const text = formatResetLabel(resetsAt);
  return {
    label,
    value,
    suffix: text === undefined ? undefined : { text, isRisk: false },
    bar: pct === undefined ? undefined : { pct: clampPct(pct), tone },
  };
}

function resolveBalance({ used, remaining, limit, unit }: ProviderUsageBalance): { value: string; pct?: number } {
  const format = (value: number | null | undefined) => (value == null ? "—" : formatAmount(value, unit));
  // Without a positive limit there is no share to compute, so there is no pct and no bar. This
  // also keeps the division below from dividing by zero.
  if (limit == null || limit <= 0) return { value: remaining == null ? format(used) : `${format(remaining)} left` };
  const spent = used ?? (remaining == null ? undefined : limit - remaining);
  const value = `${format(spent)} / ${format(limit)}`;
  // May exceed 100: 20 spent of 10 gives 200, which describeBalance clamps to 100 for the bar
  // while the text keeps "20 / 10".
  return spent === undefined ? { value } : { value, pct: (spent / limit) * 100 };
}

export function describeSource({ sourceLabel, fetchedAt }: ProviderUsage): string {
  const ago = formatAgo(fetchedAt);
  return [sourceLabel, ago && `Updated ${ago}`].filter(Boolean).join(" · ");
}

/** Hosts and agents may write a provider's id differently. */
export function matchProvider(
  providers: readonly ProviderUsage[],
  provider: string | null | undefined,
): ProviderUsage | undefined {
  const id = provider?.toLowerCase();
  return id ? providers.find(({ providerId }) => providerId.toLowerCase() === id) : undefined;
}
