/*
 * Draws one switch that writes the browser tools setting into a host's config. The switch shows
 * the value from the config, not the one just chosen; while the change is under way it is disabled
 * and its hint gains a second line.
 */
import { useMutation } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { useDaemonConfig } from "@/host-runtime/daemon-config/use-daemon-config";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsSwitch } from "@/ui/settings-rows/settings-switch";

/** Whether a host's agents may use the browser tabs of desktop windows. */
export function BrowserToolsOptInCard({ serverId }: { serverId: string }) {
  const { t } = useTranslation();
  const isConnected = useHostRuntimeIsConnected(serverId);
  const { config, changeConfig } = useDaemonConfig(serverId);
  const { mutate, isPending, error } = useMutation({
    mutationFn: (enabled: boolean) => changeConfig(() => ({ browserTools: { enabled } })),
  });
  // Comes after the hooks, which React needs on each render. Without a connection the card is left
  // out.
  if (!isConnected) return null;
  // Kept apart because the hint shows it with and without the line about updating.
  const warning = t("settings.host.browserTools.warning");
  return (
    <SettingsCard>
      <SettingsSwitch
        label={t("settings.host.browserTools.title")}
        hint={isPending ? `${warning}\n${t("settings.host.browserTools.updating")}` : warning}
        {...(error && { error: toErrorMessage(error) })}
        value={config?.browserTools.enabled === true}
        disabled={isPending}
        onValueChange={mutate}
      />
    </SettingsCard>
  );
}
