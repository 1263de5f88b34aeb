import { StyleSheet } from "react-native-unistyles";
import { COMPOSER_PILL_MIN_HEIGHT } from "./pill-clearance";

/** How everything looks that lies in the track above a composer. */
export const composerPillStyles = StyleSheet.create(({ borderRadius, borderWidth, colors, spacing, text }) => ({
  body: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    minHeight: COMPOSER_PILL_MIN_HEIGHT,
    paddingHorizontal: spacing[3],
    paddingVertical: spacing[1],
    borderRadius: borderRadius["2xl"],
    borderWidth: borderWidth[1],
    borderColor: colors.borderAccent,
    backgroundColor: colors.surface1,
  },
  /** Over `body`, while it is hovered or pressed, or its menu is open. */
  bodyActive: { backgroundColor: colors.surface2 },
  label: { color: colors.foregroundMuted, ...text.caption },
  labelActive: { color: colors.foreground },
}));
