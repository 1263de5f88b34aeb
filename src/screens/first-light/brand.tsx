import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { RuvakLogo } from "@/ui/ruvak-logo";

export function Brand() {
  return (
    <View style={styles.brand}>
      <RuvakLogo size={20} />
      <Text role="heading" style={styles.name}>
        Ruvak
      </Text>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  brand: { flexDirection: "row", alignItems: "center", gap: spacing[2], minHeight: 44, paddingHorizontal: spacing[3] },
  name: { color: colors.foreground, ...text.bodyStrong },
}));
