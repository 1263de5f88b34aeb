import { usePathname } from "expo-router";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { HostAbsenceNotice } from "@/chrome/host-absence/host-absence-notice";
import { useHosts } from "@/host-runtime/use-hosts";
import { parseHostWorkspaceRouteFromPathname } from "@/navigation/host-routes";

/** Says which hosts are away, so that nobody misses their workspaces. The one on screen tells of its own host. */
export function HostAbsences() {
  const onScreen = parseHostWorkspaceRouteFromPathname(usePathname());
  const others = useHosts().filter(({ serverId }) => serverId !== onScreen?.serverId);
  return (
    <View style={styles.notices}>
      {others.map(({ serverId }) => (
        <HostAbsenceNotice key={serverId} serverId={serverId} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({ notices: { gap: spacing[2], paddingHorizontal: spacing[2] } }));
