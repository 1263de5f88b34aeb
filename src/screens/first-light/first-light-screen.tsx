import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";

export function FirstLightScreen() {
  return (
    <View style={styles.screen}>
      <Text role="heading" style={styles.title}>
        Ruvak
      </Text>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, fontSize, spacing }) => ({
  screen: { flex: 1, padding: spacing[6], backgroundColor: colors.surface0 },
  title: { color: colors.foreground, fontSize: fontSize.xl },
}));
