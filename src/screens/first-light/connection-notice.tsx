import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { HostConnectionStatus } from "@/host-runtime/connection/host-runtime-snapshot";
import { formatConnectionStatus } from "@/host-runtime/connection-status-label";

/** While the host is away, what is on screen stays, and this says how old it is. */
export function ConnectionNotice({ status }: { status: HostConnectionStatus }) {
  if (status === "online") return null;
  return (
    <Text role="status" style={styles.text}>
      {formatConnectionStatus(status)}
    </Text>
  );
}

const styles = StyleSheet.create(({ colors, fontSize }) => ({
  text: { marginLeft: "auto", color: colors.statusWarning, fontSize: fontSize.sm },
}));
