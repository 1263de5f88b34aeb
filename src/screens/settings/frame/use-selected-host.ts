import { useIsFocused } from "expo-router";
import { useState } from "react";
import { useLocalDaemonServerId } from "@/host-runtime/desktop-daemon/use-local-daemon-server-id";
import { orderHostsLocalFirst, resolveActiveHostServerId } from "@/host-runtime/hosts/host-order";
import { useHosts } from "@/host-runtime/use-hosts";
import type { SettingsView } from "@/navigation/settings-routes";
import { useLastWorkspaceSelection } from "@/replica/opening-workspaces/last-workspace";

/**
 * The host whose pages the sidebar offers: that of the page in front. Beside the app's own pages it is the one that was
 * chosen last, or else that of the last workspace. A choice lasts as long as the settings stay in front.
 */
export function useSelectedHost(view: SettingsView) {
  const hosts = useHosts();
  const localServerId = useLocalDaemonServerId();
  const isFocused = useIsFocused();
  const last = useLastWorkspaceSelection()?.serverId ?? null;
  const viewed = "serverId" in view ? view.serverId : null;
  const [held, setHeld] = useState({ isFocused, last, viewed, selected: viewed ?? last });
  if (isFocused !== held.isFocused || last !== held.last || viewed !== held.viewed) {
    const beginsAnew = isFocused && (!held.isFocused || last !== held.last);
    // Until a page of this visit is in front, the view is still that of the last one.
    const opened = viewed === held.viewed ? null : viewed;
    setHeld({ isFocused, last, viewed, selected: opened ?? (beginsAnew ? last : held.selected) });
  }
  const orderedHosts = orderHostsLocalFirst(hosts, localServerId);
  const activeServerId =
    viewed ?? resolveActiveHostServerId({ selectedServerId: held.selected, localServerId, hosts, orderedHosts });
  return { activeServerId, select: (selected: string) => setHeld({ ...held, selected }) };
}
