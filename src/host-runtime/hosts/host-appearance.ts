import { z } from "zod";
import { IDENTITY_COLOR_NAMES } from "@/base/identity-color-names";
import { findDistinction, nameHost, type HostWithPlace } from "./host-names";

export const HOST_COLORS = ["none", ...IDENTITY_COLOR_NAMES] as const;
export const HOST_BADGE_DISPLAYS = ["name", "icon", "hidden"] as const;

export const HostAppearanceSchema = z.strictObject({
  color: z.enum(HOST_COLORS),
  /** Null until it is chosen. */
  badgeDisplay: z.enum(HOST_BADGE_DISPLAYS).nullable(),
});
export type HostAppearance = z.infer<typeof HostAppearanceSchema>;
export type HostColor = HostAppearance["color"];
export type HostBadgeDisplay = NonNullable<HostAppearance["badgeDisplay"]>;

export const defaultHostAppearance = (): HostAppearance => ({ color: "none", badgeDisplay: null });

export function normalizeStoredHostAppearance(value: unknown): HostAppearance {
  return HostAppearanceSchema.safeParse(value).data ?? defaultHostAppearance();
}

/** Null while it is not known yet which host is the local one, which by itself needs no badge. */
export function resolveHostBadgeDisplay(host: {
  appearance: HostAppearance;
  isLocalHost: boolean;
  localHostResolutionPending: boolean;
}): HostBadgeDisplay | null {
  if (host.appearance.badgeDisplay) return host.appearance.badgeDisplay;
  if (host.localHostResolutionPending) return null;
  return host.isLocalHost ? "hidden" : "name";
}

export interface HostBadgeModel {
  serverId: string;
  label: string;
  /** The end of the label that tells the host from another of its name. */
  distinction: string | null;
  color: HostColor;
  showLabel: boolean;
}

/** The badges that tell workspaces of several hosts apart, by server id. */
export function selectHostBadges(options: {
  hosts: readonly (HostWithPlace & { appearance: HostAppearance })[];
  localServerId: string | null;
  localHostResolutionPending: boolean;
  enabled: boolean;
}): Map<string, HostBadgeModel> {
  const { hosts, localServerId, localHostResolutionPending, enabled } = options;
  const badges = new Map<string, HostBadgeModel>();
  for (const { serverId, appearance } of enabled ? hosts : []) {
    const isLocalHost = serverId === localServerId;
    const display = resolveHostBadgeDisplay({ appearance, isLocalHost, localHostResolutionPending });
    if (!display || display === "hidden") continue;
    badges.set(serverId, {
      serverId,
      label: nameHost(hosts, serverId),
      distinction: findDistinction(hosts, serverId),
      color: appearance.color,
      showLabel: display === "name",
    });
  }
  return badges;
}
