/*
 * Draws a titled header that can be pressed, with its content below while open. It keeps no state:
 * the parent passes open and has to change it in onToggle, or a press does nothing visible. The
 * styles for rows and empty lines are exported from here so that the content lines up with the
 * header, which uses the same side padding and minimum height.
 */
import type { ReactNode } from "react";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { CONTROL_HEIGHTS } from "@/ui/controls/control-geometry";
import { ChevronDown, ChevronRight } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

interface Props {
  title: string;
  open: boolean;
  onToggle: () => void;
  /** At the header's far end, also while the section is closed. */
  summary?: ReactNode;
  children: ReactNode;
  /**
   * Read out in place of the header's own text, so whatever the summary tells has to be in here
   * too if it should be heard.
   */
  accessibilityLabel: string;
}

/** A part of a list that opens and closes under its title. */
export function Section({ title, open, onToggle, summary, children, accessibilityLabel }: Props) {
  // A closed section unmounts its children, so any state they hold is lost and starts afresh on
  // opening. The summary stands inside the pressable header and stays mounted; a press on it
  // toggles the section unless something in it takes the press.
  return (
    <View>
      <Pressable
        role="button"
        aria-label={accessibilityLabel}
        aria-expanded={open}
        onPress={onToggle}
        style={styles.header}
      >
        <ThemedIcon icon={open ? ChevronDown : ChevronRight} size={14} color={foregroundMuted} />
        <Text style={styles.title}>{title}</Text>
        <View style={styles.summary}>{summary}</View>
      </Pressable>
      {open && <View style={styles.body}>{children}</View>}
    </View>
  );
}

/**
 * Rows are 44 high on the narrowest screens, for fingers, and take the compact control height from
 * md upwards. The automatic left margin is what pushes the summary to the far end.
 */
const styles = StyleSheet.create(({ colors, fontWeight, spacing, text }) => ({
  header: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[1.5],
    minHeight: { xs: 44, md: CONTROL_HEIGHTS.compact },
    paddingHorizontal: spacing[3],
  },
  title: { color: colors.foregroundMuted, ...text.caption, fontWeight: fontWeight.medium },
  summary: { flexDirection: "row", alignItems: "center", gap: spacing[2], marginLeft: "auto" },
  body: { paddingBottom: spacing[2] },
}));

/** For what stands in a section: a check to a row, or a line that says that there is none. */
export const sectionKitStyles = StyleSheet.create(({ colors, spacing, text }) => ({
  emptyText: { paddingHorizontal: spacing[3], color: colors.foregroundMuted, ...text.caption },
  checkRow: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    minHeight: { xs: 44, md: CONTROL_HEIGHTS.compact },
    paddingHorizontal: spacing[3],
  },
  checkName: { flexShrink: 1, color: colors.foreground, ...text.body },
  checkWorkflow: { color: colors.foregroundMuted, ...text.caption },
  checkTrailing: { flexDirection: "row", alignItems: "center", gap: spacing[2], marginLeft: "auto" },
  checkDuration: { color: colors.foregroundMuted, ...text.caption },
}));
