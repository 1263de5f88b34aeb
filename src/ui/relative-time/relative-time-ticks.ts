import { getIsAppVisible, subscribeAppVisible } from "@/device/app-visibility";
import type { CompactTimeAgo } from "@/base/compact-time-ago";

export type RelativeTimeTick = Exclude<CompactTimeAgo["resolution"], "static">;

const periods: Record<RelativeTimeTick, number> = { minute: 60_000, hour: 30 * 60_000, day: 60 * 60_000 };

interface Tier {
  listeners: Set<() => void>;
  timer?: ReturnType<typeof setTimeout>;
}
const tiers = new Map<RelativeTimeTick, Tier>();
let stopWatching: (() => void) | undefined;

/** A listener that leaves or moves to another tier meanwhile is no trouble for the others. */
function notify({ listeners }: Tier): void {
  const present = [...listeners];
  for (const listener of present) if (listeners.has(listener)) listener();
}

/** Always to the next multiple of the period: a repeating timer would be late for good after the machine has slept. */
function scheduleTick(tick: RelativeTimeTick, tier: Tier): void {
  const period = periods[tick];
  tier.timer = setTimeout(
    () => {
      notify(tier);
      if (tier.listeners.size > 0) scheduleTick(tick, tier);
    },
    period - (Date.now() % period),
  );
}

/** However many labels show a time, there is one timer for each tier, and none without any. */
export function subscribeToRelativeTimeTick(tick: RelativeTimeTick, listener: () => void): () => void {
  const tier = tiers.get(tick) ?? { listeners: new Set() };
  tiers.set(tick, tier);
  // A function of its own, so that one that listens twice also leaves twice.
  const own = () => listener();
  tier.listeners.add(own);
  if (tier.listeners.size === 1) scheduleTick(tick, tier);
  stopWatching ??= subscribeAppVisible(() => {
    if (getIsAppVisible()) [...tiers.values()].forEach(notify);
  });
  return () => {
    if (!tier.listeners.delete(own) || tier.listeners.size > 0) return;
    clearTimeout(tier.timer);
    tiers.delete(tick);
    if (tiers.size > 0) return;
    stopWatching?.();
    stopWatching = undefined;
  };
}

/** How many of the three tickers run. */
export const activeRelativeTimeTickerCount = (): number => tiers.size;
