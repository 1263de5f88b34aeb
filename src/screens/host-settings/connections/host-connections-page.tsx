/*
 * Lists a host's connections, each with a way to remove it, above a row for the host's password.
 * The id of the connection to be removed drives the removal: a row's button sets it, the sheet is
 * open while a connection is found under it, and a successful removal or closing the sheet clears
 * it. The connections themselves are read from the host's profile and not copied into state.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { showAlert } from "@/device/show-alert";
import { useHostMutations, useHostName, useHostProfile } from "@/host-runtime/use-hosts";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { useStableEvent } from "@/ui/use-stable-event";
import { HostConnectionError } from "../host-connection-error";
import type { HostPageProps } from "../host-page-props";
import { RemovalSheet } from "../removal-sheet";
import { formatHostConnectionLabel } from "./connection-label";
import { ConnectionRow } from "./connection-row";
import { PasswordRow } from "./password-row";

/** The ways to a host, and how fast each of them is now. */
export function HostConnectionsPage({ serverId }: HostPageProps) {
  const { t } = useTranslation();
  const host = useHostProfile(serverId);
  const name = useHostName(serverId);
  const { removeConnection } = useHostMutations();
  const [pendingId, setPendingId] = useState<string | null>(null);
  const askToRemove = useStableEvent(setPendingId);
  // Looked up on each render instead of being stored, so the sheet closes by itself when the
  // connection disappears from the host in the meantime.
  const pending = host?.connections.find(({ id }) => id === pendingId);

  async function remove() {
    // Without a pending connection there is nothing to remove; the check also narrows the type for
    // the call below.
    if (!pending) return;
    try {
      await removeConnection(serverId, pending.id);
      // Cleared only after success. When the removal fails the sheet stays open behind the alert,
      // and the same connection can be tried again.
      setPendingId(null);
    } catch (error) {
      console.error("[HostPage] Failed to remove connection", error);
      showAlert({
        title: t("settings.host.connections.removeErrorTitle"),
        message: t("settings.host.connections.removeErrorMessage"),
      });
    }
  }

  // Stands below the hooks, which have to run in the same order on each render. The host can go
  // while the page is open, for one when its last connection is removed.
  if (!host) return null;
  const { connections } = host;
  return (
    <>
      <HostConnectionError serverId={serverId} />
      <SettingsSection title={t("settings.host.connections.title")}>
        <SettingsCard testID="host-connections">
          {connections.map((connection) => (
            <ConnectionRow
              key={connection.id}
              serverId={serverId}
              connectionId={connection.id}
              label={formatHostConnectionLabel(connection, t)}
              onRemove={askToRemove}
            />
          ))}
        </SettingsCard>
        <SettingsCard>
          <PasswordRow serverId={serverId} host={name} />
        </SettingsCard>
      </SettingsSection>
      <RemovalSheet
        visible={pending !== undefined}
        title={t("settings.host.connections.removeTitle")}
        message={
          // With its last connection the host goes too.
          connections.length === 1
            ? t("settings.host.daemon.remove.confirmMessage", { name })
            : t("settings.host.connections.removeMessage", {
                name: pending ? formatHostConnectionLabel(pending, t) : "",
              })
        }
        onClose={() => setPendingId(null)}
        onRemove={remove}
      />
    </>
  );
}
