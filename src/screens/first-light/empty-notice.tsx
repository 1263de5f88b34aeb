/*
 * Shows a centred title with an optional description below it, announced to assistive technology
 * as a status.
 */
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";

interface Props {
  title: string;
  description?: string;
}

/** Stands where nothing is to be seen yet. */
export function EmptyNotice({ title, description }: Props) {
  return (
    <View role="status" style={styles.notice}>
      <Text style={styles.title}>{title}</Text>
      {description && <Text style={styles.description}>{description}</Text>}
    </View>
  );
}

/**
 * Growing, rather than a flex of 1, lets the notice fill spare height while its own content still
 * sets the height it starts from.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  notice: { flexGrow: 1, alignItems: "center", justifyContent: "center", gap: spacing[1], padding: spacing[4] },
  title: { color: colors.foreground, ...text.bodyStrong, textAlign: "center" },
  description: { color: colors.foregroundMuted, ...text.body, textAlign: "center" },
}));
