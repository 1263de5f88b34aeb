import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";

const sections = [1, 0.7, 0.4];
const rows = [0, 1, 2];

/** Stands where the projects will, until the first host has told of them. */
export function SidebarAgentListSkeleton() {
  return (
    <View aria-hidden testID="sidebar-agent-list-skeleton" style={styles.list}>
      {sections.map((opacity) => (
        <View key={opacity} style={[styles.section, { opacity }]}>
          <View style={[styles.block, styles.title]} />
          {rows.map((row) => (
            <View key={row} style={styles.row}>
              <View style={[styles.block, styles.dot]} />
              <View style={[styles.block, styles.name]} />
            </View>
          ))}
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing }) => ({
  list: { flex: 1, gap: spacing[6], padding: spacing[4] },
  section: { gap: spacing[3] },
  block: { height: 12, borderRadius: borderRadius.sm, backgroundColor: colors.surface2 },
  title: { width: "45%" },
  row: { flexDirection: "row", alignItems: "center", gap: spacing[2], paddingLeft: spacing[1] },
  dot: { width: 8, height: 8, borderRadius: borderRadius.full },
  name: { flex: 1 },
}));
