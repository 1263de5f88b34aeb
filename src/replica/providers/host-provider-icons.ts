import { Listeners } from "@/base/listeners";
import type { ProviderSnapshotEntry } from "@/protocol/provider-records";

/** By host and provider: the drawings that hosts bring for providers of their own. */
const drawings = new Map<string, ReadonlyMap<string, string>>();
const listeners = new Listeners();

/** Gives back what ends it. */
export const subscribeHostProviderIcons = (listener: () => void): (() => void) => listeners.add(listener);

/** Takes the drawings of a host's newest snapshot in the place of all that it had sent. */
export function replaceProviderSnapshotIcons(
  serverId: string,
  entries: readonly Pick<ProviderSnapshotEntry, "provider" | "iconSvg">[],
): void {
  drawings.set(
    serverId,
    new Map(entries.flatMap(({ provider, iconSvg }) => (iconSvg ? [[provider, iconSvg] as const] : []))),
  );
  listeners.call();
}

/** The text of an SVG document. It comes from the host: draw it, but never put it into the page as markup. */
export function findHostProviderIcon(serverId: string, provider: string): string | undefined {
  return drawings.get(serverId)?.get(provider);
}
