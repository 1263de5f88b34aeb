import type { ComponentType } from "react";
import type { HostSectionSlug } from "@/navigation/settings-routes";
import { latePage } from "@/ui/late-page";

export interface HostPageProps {
  serverId: string;
  /** Only the page "host" gets and calls it, once, when it has removed the host. */
  onHostRemoved?: () => void;
}

/**
 * The pages of a host's settings. A section without one is offered nowhere. A page draws its sections alone, one below
 * the other: title, way back, scrolling and the column's width are the frame's.
 */
const pages: readonly [HostSectionSlug, ComponentType<HostPageProps>][] = [
  ["host", latePage(async () => (await import("./host-page")).HostPage)],
  ["connections", latePage(async () => (await import("./host-page")).HostPage)],
  ["agents", latePage(async () => (await import("@/providers/profiles/agent-profiles-section")).AgentProfilesSection)],
  ["plugins", latePage(async () => (await import("./plugins/host-plugins-page")).HostPluginsPage)],
];

export const hostPages: ReadonlyMap<HostSectionSlug, ComponentType<HostPageProps>> = new Map(pages);
