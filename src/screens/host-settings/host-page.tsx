/*
 * Shows one host's settings on a single page, from its name and connections to pairing and
 * removal. The page looks up the profile first and draws the sections only if there is one, so
 * they can count on a host. What they show comes from the profile and the connection status, and
 * changes to the host go through useHostMutations. After a removal the owner of the page is told
 * through onHostRemoved, so that it can move on.
 */
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { confirmDialog } from "@/device/confirm-dialog";
import { formatConnectionStatus } from "@/host-runtime/connection-status-label";
import type { HostConnection } from "@/host-runtime/hosts/host-connection";
import type { HostProfile } from "@/host-runtime/hosts/host-profile";
import { useHostRuntimeConnectionStatus } from "@/host-runtime/use-host-runtime";
import { useHostMutations, useHostProfile } from "@/host-runtime/use-hosts";
import { Button } from "@/ui/controls/button";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { useToast } from "@/ui/overlays/toast";
import { AdaptiveRenameModal } from "@/ui/rename-dialog/adaptive-rename-modal";
import { SettingsAction } from "@/ui/settings-rows/settings-action";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";
import { PairDeviceModal } from "../hosts/pair-device/pair-device-modal";
import { BrowserToolsOptInCard } from "./browser-tools-opt-in-card";
import { HostNotFound } from "./host-not-found";
import type { HostPageProps } from "./host-pages";

/** How one host is named and reached. */
export function HostPage({ serverId, onHostRemoved }: HostPageProps) {
  // Read on each render, so when the host is removed while the page is open, the notice takes the
  // place of KnownHost and the state of its dialogs goes with it.
  const host = useHostProfile(serverId);
  return host ? <KnownHost host={host} onHostRemoved={onHostRemoved} /> : <HostNotFound />;
}

/**
 * A component of its own because hooks may not follow an early return: here the profile is sure to
 * be there, and serverId can be handed to the hooks straight away.
 */
function KnownHost({ host, onHostRemoved }: Pick<HostPageProps, "onHostRemoved"> & { host: HostProfile }) {
  const { t } = useTranslation();
  const { serverId, label } = host;
  const { renameHost } = useHostMutations();
  // The rename and pairing dialogs stay mounted all the time; this flag and isPairing only switch
  // whether they are visible.
  const [isRenaming, setRenaming] = useState(false);
  // Serves as more than the hint under the name: the browser tools card is mounted only for
  // "online", so a lost connection takes it off the page together with any state it holds.
  const status = useHostRuntimeConnectionStatus(serverId);
  const [isPairing, setPairing] = useState(false);
  return (
    <>
      <SettingsSection title={t("settings.host.appearance.name.label")}>
        <SettingsCard>
          <SettingsAction
            label={label}
            hint={formatConnectionStatus(status)}
            actionLabel={t("settings.host.daemon.rename.submit")}
            onPress={() => setRenaming(true)}
          />
        </SettingsCard>
      </SettingsSection>
      <SettingsSection title={t("settings.host.connections.title")}>
        <SettingsCard>
          {host.connections.map((connection) => (
            <SettingsRow key={connection.id} label={describeConnection(connection)} />
          ))}
          <PasswordRow serverId={serverId} host={label} />
        </SettingsCard>
      </SettingsSection>
      <SettingsSection title={t("settings.host.pairDevices.title")}>
        <SettingsCard>
          <SettingsAction
            label={t("settings.host.pairDevices.rowTitle")}
            hint={t("settings.host.pairDevices.rowHint")}
            actionLabel={t("settings.host.pairDevices.rowTitle")}
            onPress={() => setPairing(true)}
          />
        </SettingsCard>
      </SettingsSection>
      {status === "online" && (
        <SettingsSection title={t("settings.hostSections.agents")}>
          <BrowserToolsOptInCard serverId={serverId} />
        </SettingsSection>
      )}
      <RemoveSection serverId={serverId} host={label} onRemoved={onHostRemoved} />
      <AdaptiveRenameModal
        visible={isRenaming}
        title={t("settings.host.daemon.rename.title")}
        initialValue={label}
        placeholder={t("settings.host.daemon.rename.placeholder")}
        onClose={() => setRenaming(false)}
        onSubmit={(name) => renameHost(serverId, name.trim())}
      />
      <PairDeviceModal serverId={serverId} visible={isPairing} onClose={() => setPairing(false)} />
    </>
  );
}

/**
 * Endpoints and paths stand alone, while SSH and relay get a prefix that tells them apart from a
 * direct connection: a remoteSsh host "box" reads "SSH: box". The prefixes are fixed words and not
 * translated. As there is no default case, a new connection type does not compile under strict
 * type checks until it is handled.
 */
function describeConnection(connection: HostConnection): string {
  switch (connection.type) {
    case "directTcp":
      return connection.endpoint;
    case "directSocket":
    case "directPipe":
      return connection.path;
    case "remoteSsh":
      return `SSH: ${connection.host}`;
    case "relay":
      return `Relay: ${connection.relayEndpoint}`;
  }
}

function PasswordRow({ serverId, host }: { serverId: string; host: string }) {
  const { t } = useTranslation();
  const toast = useToast();
  const { setHostPassword } = useHostMutations();
  // The input keeps its own text, and this handle is the way to read and clear it, so typing
  // causes no render here.
  const field = useRef<EditingTextInputHandle>(null);
  async function save() {
    try {
      await setHostPassword(serverId, field.current?.getText());
      // Reset only after the host's password has been set; when that fails, the text stays and can
      // be sent again.
      field.current?.reset();
      toast.show(t("settings.host.password.saved"));
    } catch (error) {
      toast.error(toErrorMessage(error));
    }
  }
  return (
    <SettingsRow label={t("pairing.hostPassword.label")} hint={t("settings.host.password.hint")}>
      <View style={styles.password}>
        <FormTextInput
          ref={field}
          size="sm"
          style={styles.field}
          secureTextEntry
          accessibilityLabel={t("pairing.hostPassword.title", { host })}
          onSubmitEditing={() => void save()}
        />
        <Button size="sm" variant="outline" onPress={() => void save()}>
          {t("settings.host.password.save")}
        </Button>
      </View>
    </SettingsRow>
  );
}

interface RemoveSectionProps {
  serverId: string;
  host: string;
  /**
   * May be undefined but has to be passed, so KnownHost can't forget to hand its optional callback
   * on.
   */
  onRemoved: (() => void) | undefined;
}

/**
 * Removal runs in a fixed order: ask, remove, then tell the owner. A failure in the later two
 * steps ends in a toast.
 */
function RemoveSection({ serverId, host, onRemoved }: RemoveSectionProps) {
  const { t } = useTranslation();
  const toast = useToast();
  const { removeHost } = useHostMutations();
  async function remove() {
    const isSure = await confirmDialog({
      title: t("settings.host.daemon.remove.title"),
      message: t("settings.host.daemon.remove.confirmMessage", { name: host }),
      confirmLabel: t("settings.host.connections.removeAction"),
      destructive: true,
    });
    // Cancelling leaves the host as it is and shows no message.
    if (!isSure) return;
    try {
      await removeHost(serverId);
      // Runs only once removeHost has resolved. By then the profile may be gone and this section
      // unmounted, which does not stop the function: it still holds the callback from the render
      // in which the button was pressed.
      onRemoved?.();
    } catch (error) {
      toast.error(toErrorMessage(error));
    }
  }
  return (
    <SettingsSection title={t("settings.host.daemon.dangerZone")}>
      <SettingsCard>
        <SettingsAction
          label={t("settings.host.daemon.remove.title")}
          hint={t("settings.host.daemon.remove.hint")}
          actionLabel={t("settings.host.connections.removeAction")}
          onPress={() => void remove()}
        />
      </SettingsCard>
    </SettingsSection>
  );
}

/**
 * The field is 180 wide where there is room, and flexShrink lets it give way in a narrow row.
 */
const styles = StyleSheet.create(({ spacing }) => ({
  password: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
  field: { flexShrink: 1, width: 180 },
}));
