import { router } from "expo-router";
import { useCallback } from "react";
import { useLocalDaemonServerId } from "@/host-runtime/desktop-daemon/use-local-daemon-server-id";
import { orderHostsLocalFirst } from "@/host-runtime/hosts/host-order";
import type { HostProfile } from "@/host-runtime/hosts/host-profile";
import { useHosts } from "@/host-runtime/use-hosts";
import { i18n } from "@/i18n/i18n";
import { buildSettingsAddHostRoute } from "@/navigation/settings-routes";
import { useHostChooserStore } from "./host-chooser-store";

export interface HostChooserOptions {
  title?: string;
  filter?: (host: HostProfile) => boolean;
  /** In place of the settings, where a host can be added. */
  onNoHosts?: () => void;
  onChooseHost: (serverId: string) => void;
}

const addHost = () => router.push(buildSettingsAddHostRoute(Date.now()));

/** Gives what finds out which host is meant; it asks only where there is a choice, and answers false without a host. */
export function useHostChooser(): (options: HostChooserOptions) => boolean {
  const hosts = useHosts();
  const localServerId = useLocalDaemonServerId();
  return useCallback(
    ({ title = i18n.t("hostChooser.title"), filter = () => true, onNoHosts = addHost, onChooseHost }) => {
      const serverIds = orderHostsLocalFirst(hosts, localServerId)
        .filter(filter)
        .map(({ serverId }) => serverId);
      const [first] = serverIds;
      if (first === undefined) onNoHosts();
      else if (serverIds.length === 1) onChooseHost(first);
      else useHostChooserStore.getState().open({ title, serverIds, onChooseHost });
      return first !== undefined;
    },
    [hosts, localServerId],
  );
}
