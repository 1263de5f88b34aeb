/*
 * Keeps one flag that decides whether the pairing dialog is visible: the row sets it and the
 * dialog's onClose clears it, while the host id goes straight through to the dialog.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { PairDeviceModal } from "@/screens/hosts/pair-device/pair-device-modal";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsLinkRow } from "@/ui/settings-rows/settings-link-row";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import type { HostPageProps } from "../host-page-props";

/** Shows another device the way to this host. */
export function HostPairDevicePage({ serverId }: HostPageProps) {
  const { t } = useTranslation();
  // The dialog element stays in the tree and only its visible prop changes, so closing it does not
  // unmount it from here.
  const [isPairing, setPairing] = useState(false);
  return (
    <SettingsSection title={t("settings.host.pairDevices.title")}>
      <SettingsCard>
        <SettingsLinkRow
          label={t("settings.host.pairDevices.rowTitle")}
          hint={t("settings.host.pairDevices.rowHint")}
          onPress={() => setPairing(true)}
        />
      </SettingsCard>
      <PairDeviceModal serverId={serverId} visible={isPairing} onClose={() => setPairing(false)} />
    </SettingsSection>
  );
}
