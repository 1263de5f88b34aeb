import { router } from "expo-router";
import { useState } from "react";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { useLocalDaemonServerIdState } from "@/host-runtime/desktop-daemon/use-local-daemon-server-id";
import { useHosts } from "@/host-runtime/use-hosts";
import { buildSettingsHostSectionRoute } from "@/navigation/settings-routes";
import { useIsMounted } from "@/ui/use-is-mounted";
import { useBuiltInDaemonManagement } from "./use-built-in-daemon-management";

/** The offer to turn on the desktop app's own daemon, for as long as that is not among the hosts. */
export function useEnableBuiltInDaemonOption(): { visible: boolean; onPress: () => void } {
  const [isInShell] = useState(isDesktopShellRuntime);
  const local = useLocalDaemonServerIdState();
  const hosts = useHosts();
  const { enable } = useBuiltInDaemonManagement();
  const isSaved = local.status === "resolved" && hosts.some(({ serverId }) => serverId === local.serverId);
  const isMounted = useIsMounted();
  async function turnOn() {
    const outcome = await enable();
    // A daemon takes a while to start. By then the person may have left the settings.
    if (outcome?.kind !== "enabled" || !isMounted.current) return;
    router.push(buildSettingsHostSectionRoute(outcome.newStatus.serverId, "host"));
  }
  return { visible: isInShell && local.status === "resolved" && !isSaved, onPress: () => void turnOn() };
}
