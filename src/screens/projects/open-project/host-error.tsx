/*
 * Shows a host's last runtime error under the host's label, or nothing while there is none.
 */
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useHostRuntimeLastError } from "@/host-runtime/use-host-runtime";

interface Props {
  serverId: string;
  label: string;
}

/** Why a host cannot be reached. */
export function HostError({ serverId, label }: Props) {
  const error = useHostRuntimeLastError(serverId);
  // Only null counts as no error; an empty string would still draw the label.
  if (error === null) return null;
  return (
    <Text role="alert" style={styles.error}>
      {`${label}: ${error}`}
    </Text>
  );
}

const styles = StyleSheet.create(({ colors, text }) => ({
  error: { color: colors.statusDanger, textAlign: "center", ...text.caption },
}));
