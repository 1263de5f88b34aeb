import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { HostConnectionStatus } from "@/host-runtime/connection/host-runtime-snapshot";
import { formatConnectionStatus } from "@/host-runtime/connection-status-label";

/** While the host is away, what is on screen stays, and this says how old it is. */
export function ConnectionNotice({ status }: { status: HostConnectionStatus }) {
  if (status === "online") return null;
  return (
    <View style={styles.notice} role="status">
      <Text style={styles.text}>{formatConnectionStatus(status)}</Text>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, fontSize, spacing }) => ({
  notice: { paddingVertical: spacing[1], paddingHorizontal: spacing[4], backgroundColor: colors.surface2 },
  text: { color: colors.foregroundMuted, fontSize: fontSize.sm },
}));
