import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { HostProfile } from "@/host-runtime/hosts/host-profile";
import { useHostRuntimeConnectionStatus } from "@/host-runtime/use-host-runtime";
import { useHosts } from "@/host-runtime/use-hosts";
import { Brand } from "./brand";
import { ConnectionNotice } from "./connection-notice";
import { WorkspaceList } from "./workspace-list";

/** Where a person chooses what to look at. */
export function OpenProjectScreen() {
  const hosts = useHosts();
  return (
    <View style={styles.screen}>
      <View style={styles.content}>
        <View style={styles.header}>
          <Brand />
          <View style={styles.notices}>
            {hosts.map((host) => (
              <HostNotice key={host.serverId} host={host} />
            ))}
          </View>
        </View>
        <WorkspaceList />
      </View>
    </View>
  );
}

function HostNotice({ host: { serverId, label } }: { host: HostProfile }) {
  return <ConnectionNotice status={useHostRuntimeConnectionStatus(serverId)} hostName={label} />;
}

const styles = StyleSheet.create(({ colors, spacing }, { insets }) => ({
  screen: { flex: 1, alignItems: "center", backgroundColor: colors.surface0, paddingTop: insets.top },
  content: { flex: 1, width: "100%", maxWidth: 560, paddingTop: { xs: spacing[2], md: spacing[12] } },
  header: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", paddingRight: spacing[4] },
  notices: { flexShrink: 1 },
}));
