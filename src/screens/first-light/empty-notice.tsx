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

const styles = StyleSheet.create(({ colors, fontSize, fontWeight, spacing }) => ({
  notice: { flexGrow: 1, alignItems: "center", justifyContent: "center", gap: spacing[1], padding: spacing[4] },
  title: { color: colors.foreground, fontSize: fontSize.base, fontWeight: fontWeight.medium, textAlign: "center" },
  description: { color: colors.foregroundMuted, fontSize: fontSize.base, lineHeight: 20, textAlign: "center" },
}));
