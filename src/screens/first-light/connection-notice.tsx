import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { HostConnectionStatus } from "@/host-runtime/connection/host-runtime-snapshot";
import { formatConnectionStatus } from "@/host-runtime/connection-status-label";
import { AfterAMoment } from "./after-a-moment";

interface Props {
  status: HostConnectionStatus;
  /** Where several hosts could be meant. */
  hostName?: string;
}

/** While the host is away, what is on screen stays, and this says that it may be old. */
export function ConnectionNotice({ status, hostName }: Props) {
  if (status === "online") return null;
  return (
    <AfterAMoment>
      <Text role="status" style={styles.text}>
        {hostName && `${hostName}: `}
        {formatConnectionStatus(status)}
      </Text>
    </AfterAMoment>
  );
}

const styles = StyleSheet.create(({ colors, text }) => ({
  text: { marginLeft: "auto", color: colors.statusWarning, ...text.caption },
}));
