import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";

interface Props<HostError> {
  errors: readonly HostError[];
  /** The line for one host. It names the host. */
  describe: (error: HostError) => string;
}

/** The hosts whose part of a list could not be loaded, a line each, above what the others gave. Nothing without any. */
export function HostErrorsBanner<HostError extends { serverId: string }>({ errors, describe }: Props<HostError>) {
  if (errors.length === 0) return null;
  return (
    <View accessibilityRole="alert" style={styles.box}>
      {errors.map((error) => (
        <Text key={error.serverId} style={styles.line}>
          {describe(error)}
        </Text>
      ))}
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, spacing, text }) => ({
  box: {
    gap: spacing[1],
    padding: spacing[3],
    borderWidth: borderWidth[1],
    borderColor: colors.border,
    borderRadius: borderRadius.lg,
  },
  line: { color: colors.statusDanger, ...text.caption },
}));
