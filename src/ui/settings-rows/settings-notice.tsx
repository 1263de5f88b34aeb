import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { SettingsCard } from "./settings-card";

/** One sentence in place of a card's rows: there are none, or they can't be shown now. */
export function SettingsNotice({ children, testID }: { children: string; testID?: string }) {
  return (
    <SettingsCard testID={testID}>
      <Text style={styles.text}>{children}</Text>
    </SettingsCard>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  text: { padding: spacing[4], textAlign: "center", color: colors.foregroundMuted, ...text.body },
}));
