import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Brand } from "./brand";
import { WorkspaceList } from "./workspace-list";

/** Where a person chooses what to look at. */
export function OpenProjectScreen() {
  return (
    <View style={styles.screen}>
      <View style={styles.content}>
        <Brand />
        <WorkspaceList />
      </View>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing }, { insets }) => ({
  screen: { flex: 1, alignItems: "center", backgroundColor: colors.surface0, paddingTop: insets.top },
  content: { flex: 1, width: "100%", maxWidth: 560, paddingTop: { xs: spacing[2], md: spacing[12] } },
}));
