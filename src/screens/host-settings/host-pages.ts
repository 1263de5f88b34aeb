import type { ComponentType } from "react";
import type { HostSectionSlug } from "@/navigation/settings-routes";
import { latePage } from "@/ui/late-page";
import type { HostPageProps } from "./host-page-props";

/**
 * The pages of a host's settings. A page draws its sections alone, one below the other: title, way back, scrolling and
 * the column's width are the frame's, which shows it only for a host that is saved on this device.
 */
export const hostPages: Record<HostSectionSlug, ComponentType<HostPageProps>> = {
  host: latePage(async () => (await import("./host/host-settings-page")).HostSettingsPage),
  connections: latePage(async () => (await import("./connections/host-connections-page")).HostConnectionsPage),
  "pair-device": latePage(async () => (await import("./pair-device/host-pair-device-page")).HostPairDevicePage),
  agents: latePage(async () => (await import("./agents/host-agents-page")).HostAgentsPage),
  metadata: latePage(async () => (await import("./metadata/metadata-generation-page")).MetadataGenerationPage),
  workspaces: latePage(async () => (await import("./workspaces/host-workspaces-page")).HostWorkspacesPage),
  projects: latePage(async () => (await import("@/screens/projects/settings/projects-page")).ProjectsPage),
  providers: latePage(async () => (await import("./providers/host-providers-page")).HostProvidersPage),
  usage: latePage(async () => (await import("./usage/host-usage-page")).HostUsagePage),
  terminals: latePage(async () => (await import("./terminals/host-terminals-page")).HostTerminalsPage),
  plugins: latePage(async () => (await import("./plugins/host-plugins-page")).HostPluginsPage),
};
