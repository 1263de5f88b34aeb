/*
 * Draws a pulsing placeholder for the project list: three sections, each with a heading line and
 * three rows, nine rows in all. It takes no props and reads no data, and its shapes come from the
 * styles alone.
 */
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Pulse } from "@/ui/pulse";
import { projectIconRadius } from "../project-icons/project-icon-view";

/** Opacities: the list fades out downwards. */
const sections = [1, 0.7, 0.4];
/**
 * The values serve only as React keys. The opacities above are keys as well, so they have to
 * differ from one another.
 */
const rows = [0, 1, 2];

/** Stands where the projects will, until the first host has told of them. */
export function SidebarAgentListSkeleton() {
  // Kept from screen readers by aria-hidden, as the blocks carry no text. Pulse wraps the sections
  // as one, while each section keeps its own opacity.
  return (
    <View aria-hidden testID="sidebar-agent-list-skeleton" style={styles.list}>
      <Pulse>
        {sections.map((opacity) => (
          <View key={opacity} style={[styles.section, { opacity }]}>
            <View style={styles.line}>
              <View style={[styles.block, styles.icon]} />
              <View style={[styles.block, styles.title]} />
            </View>
            {rows.map((row) => (
              <View key={row} style={[styles.line, styles.row]}>
                <View style={[styles.block, styles.dot]} />
                <View style={[styles.block, styles.name]} />
                <View style={[styles.block, styles.badge]} />
              </View>
            ))}
          </View>
        ))}
      </Pulse>
    </View>
  );
}

/**
 * A line is at least 20 high, which is also the height of a badge, so heading lines come out no
 * lower than rows. The icon takes its radius from projectIconRadius at its own size, so a change
 * of iconSize.md carries over to both. Whatever does not fit the screen is clipped by the list.
 */
const styles = StyleSheet.create(({ borderRadius, colors, iconSize, spacing }) => ({
  list: { flex: 1, padding: spacing[4], overflow: "hidden" },
  section: { gap: spacing[2], paddingBottom: spacing[4] },
  line: { flexDirection: "row", alignItems: "center", gap: spacing[2], minHeight: 20 },
  row: { paddingLeft: spacing[1] },
  block: { height: 12, borderRadius: borderRadius.sm, backgroundColor: colors.surfaceSidebarSelected },
  icon: { width: iconSize.md, height: iconSize.md, borderRadius: projectIconRadius(iconSize.md) },
  title: { width: "45%" },
  dot: { width: 8, height: 8, borderRadius: borderRadius.full },
  name: { flex: 1 },
  badge: { width: 40, height: 20, borderRadius: borderRadius.md },
}));
