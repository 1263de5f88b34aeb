import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { MAX_CONTENT_WIDTH } from "@/ui/layout";
import { WorkspaceList } from "./workspace-list";

/** Where a person chooses what to look at. */
export function OpenProjectScreen() {
  return (
    <View style={styles.screen}>
      <View style={styles.content}>
        <Text role="heading" style={styles.title}>
          Ruvak
        </Text>
        <WorkspaceList />
      </View>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, fontSize, fontWeight, spacing }, { insets }) => ({
  screen: { flex: 1, alignItems: "center", backgroundColor: colors.surface0, paddingTop: insets.top },
  content: { flex: 1, width: "100%", maxWidth: MAX_CONTENT_WIDTH, paddingHorizontal: spacing[2] },
  title: {
    color: colors.foreground,
    fontSize: fontSize["2xl"],
    fontWeight: fontWeight.semibold,
    paddingTop: spacing[8],
    paddingHorizontal: spacing[4],
  },
}));
