import { StyleSheet } from "react-native-unistyles";

/** For rows that a screen builds itself, so that they look like the others. */
export const settingsStyles = StyleSheet.create((theme) => ({
  section: { marginBottom: theme.spacing[6] },
  sectionHeader: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    marginBottom: theme.spacing[3],
    marginLeft: theme.spacing[1],
  },
  sectionHeaderTitle: {
    color: theme.colors.foregroundMuted,
    ...theme.text.caption,
  },
  sectionHeaderLink: { flexDirection: "row", alignItems: "center", gap: theme.spacing[1] },
  sectionHeaderLinkText: { color: theme.colors.foregroundMuted, ...theme.text.caption },
  card: {
    backgroundColor: theme.colors.surface1,
    borderRadius: theme.borderRadius.lg,
    borderWidth: theme.borderWidth[1],
    borderColor: theme.colors.border,
    overflow: "hidden",
  },
  row: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", padding: theme.spacing[4] },
  rowBorder: { borderTopWidth: theme.borderWidth[1], borderTopColor: theme.colors.border },
  rowContent: { flex: 1, marginRight: theme.spacing[3] },
  rowTitle: { color: theme.colors.foreground, ...theme.text.body },
  rowHint: { color: theme.colors.foregroundMuted, ...theme.text.caption, marginTop: theme.spacing[1] },
  rowError: { color: theme.colors.statusDanger, ...theme.text.caption, marginTop: theme.spacing[1] },
}));
