import { useIsFocused } from "expo-router";
import { useState } from "react";
import { useLocalDaemonServerId } from "@/host-runtime/desktop-daemon/use-local-daemon-server-id";
import { orderHostsLocalFirst, resolveActiveHostServerId } from "@/host-runtime/hosts/host-order";
import { useHosts } from "@/host-runtime/use-hosts";
import type { SettingsView } from "@/navigation/settings-routes";
import { useLastWorkspaceSelection } from "@/replica/opening-workspaces/go-to-workspace";

/**
 * The host whose pages the sidebar offers: that of the page in front. Beside the app's own pages it is that of the last
 * workspace, until another one is chosen, which lasts as long as the settings stay in front.
 */
export function useSelectedHost(view: SettingsView) {
  const hosts = useHosts();
  const localServerId = useLocalDaemonServerId();
  const isFocused = useIsFocused();
  const lastWorkspace = useLastWorkspaceSelection();
  const viewed = "serverId" in view ? view.serverId : null;
  const given = viewed ?? lastWorkspace?.serverId ?? null;
  const [held, setHeld] = useState({ isFocused, given, selected: given });
  if (isFocused !== held.isFocused || (isFocused && given !== held.given))
    setHeld({ isFocused, given, selected: isFocused ? given : held.selected });
  const orderedHosts = orderHostsLocalFirst(hosts, localServerId);
  const activeServerId =
    viewed ?? resolveActiveHostServerId({ selectedServerId: held.selected, localServerId, hosts, orderedHosts });
  return { activeServerId, select: (selected: string) => setHeld({ ...held, selected }) };
}
