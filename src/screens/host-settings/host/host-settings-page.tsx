/*
 * Lays out the settings page of one host from its server id. The page looks up the host and
 * whether its daemon is the local one; most sections get just the id and find their own state. The
 * local check picks between the built-in daemon section and the update card, and goes on to the
 * removal section, which takes another path for a local daemon.
 */
import { useTranslation } from "react-i18next";
import { useIsLocalDaemon } from "@/host-runtime/desktop-daemon/use-local-daemon-server-id";
import { useHostProfile } from "@/host-runtime/use-hosts";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { LocalDaemonSection } from "../built-in-daemon/local-daemon-section";
import { HostConnectionError } from "../host-connection-error";
import type { HostPageProps } from "../host-page-props";
import { HostAppearanceSection } from "./host-appearance-section";
import { HostStatusBadges } from "./host-status-badges";
import { RemoveHostSection } from "./remove-host-section";
import { RestartDaemonCard } from "./restart-daemon-card";
import { UpdateDaemonCard } from "./update-daemon-card";

/** Who a host is, how it is reached, and what can be done with its daemon. */
export function HostSettingsPage({ serverId, onHostRemoved }: HostPageProps) {
  const { t } = useTranslation();
  const host = useHostProfile(serverId);
  const isLocalDaemon = useIsLocalDaemon(serverId);
  // Without a profile for this id nothing is drawn, so the appearance section can rely on a host.
  // The hooks stand above this return because React needs the same hooks on each render.
  if (!host) return null;
  return (
    <>
      <HostStatusBadges serverId={serverId} />
      <HostConnectionError serverId={serverId} />
      <HostAppearanceSection host={host} />
      {isLocalDaemon ? <LocalDaemonSection /> : <UpdateDaemonCard serverId={serverId} />}
      <SettingsSection title={t("settings.host.daemon.dangerZone")}>
        <RestartDaemonCard serverId={serverId} />
        <RemoveHostSection serverId={serverId} isLocalDaemon={isLocalDaemon} onRemoved={onHostRemoved} />
      </SettingsSection>
    </>
  );
}
