import { useTranslation } from "react-i18next";
import { describeFailure } from "@/client/errors";
import { useDaemonConfig } from "@/host-runtime/daemon-config/use-daemon-config";
import type { MutableDaemonConfig, MutableDaemonConfigPatch } from "@/protocol/daemon-config";
import { useToast } from "@/ui/overlays/toast";
import { SettingsSwitch } from "@/ui/settings-rows/settings-switch";

interface Props {
  serverId: string;
  label: string;
  hint: string;
  accessibilityLabel?: string;
  /** Gets null while the configuration is not there. */
  isOn: (config: MutableDaemonConfig | null) => boolean;
  switchTo: (value: boolean) => MutableDaemonConfigPatch;
  /** What has failed, in words. */
  errorTitle?: string;
}

/** A switch of a host's configuration: it shows what the host holds, so it moves once that has answered. */
export function HostConfigSwitch({ serverId, isOn, switchTo, errorTitle, ...row }: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  const { config, changeConfig } = useDaemonConfig(serverId);
  const change = (value: boolean) =>
    void changeConfig(() => switchTo(value)).catch((error: unknown) =>
      toast.error(describeFailure(errorTitle ?? t("common.errors.unableToSave"), error)),
    );
  return <SettingsSwitch {...row} value={isOn(config)} onValueChange={change} />;
}
