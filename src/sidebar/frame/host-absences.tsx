import { usePathname } from "expo-router";
import { StyleSheet } from "react-native-unistyles";
import { HostAbsenceNotice, RefusedListNotice } from "@/chrome/host-absence/host-absence-notice";
import { useHosts } from "@/host-runtime/use-hosts";
import { parseHostWorkspaceRouteFromPathname } from "@/navigation/host-routes";
import { ScrollView } from "@/ui/scroll-view";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";

/**
 * Says which hosts are away, and which can't list their workspaces. The host of the workspace on screen is not among
 * the former, since the screen itself says that it is away.
 */
export function HostAbsences() {
  const pathname = usePathname();
  // A drawer covers the screen.
  const onScreen = useIsCompactFormFactor() ? null : parseHostWorkspaceRouteFromPathname(pathname);
  const hosts = useHosts();
  const others = hosts.filter(({ serverId }) => serverId !== onScreen?.serverId);
  return (
    <ScrollView style={styles.area} contentContainerStyle={styles.notices}>
      {others.map(({ serverId }) => (
        <HostAbsenceNotice key={serverId} serverId={serverId} />
      ))}
      {hosts.map(({ serverId }) => (
        <RefusedListNotice key={serverId} serverId={serverId} />
      ))}
    </ScrollView>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  // However many are away, the others' workspaces stay in sight.
  area: { flexGrow: 0, flexShrink: 0, maxHeight: "40%" },
  notices: { gap: spacing[2], padding: spacing[2], paddingTop: 0 },
}));
