import { StyleSheet } from "react-native-unistyles";

/** What all rows of the list share, so that they line up. */
export const rowStyles = StyleSheet.create(({ borderRadius, borderWidth, colors, shadow, spacing }) => ({
  row: {
    minHeight: { xs: 44, md: 36 },
    paddingHorizontal: spacing[2],
    paddingVertical: { xs: spacing[3], md: spacing[2] },
    borderRadius: borderRadius.lg,
    // The list around it cuts off what stands out.
    _web: { userSelect: "none", outlineOffset: -2 },
  },
  indented: { paddingLeft: spacing[4] },
  /** The row's button, under all that the row shows. It comes first in it. */
  ground: { position: "absolute", inset: 0, borderRadius: borderRadius.lg, _web: { outlineOffset: -2 } },
  /** Stands around what is looked at and what is pressed: between those, presses reach the row's button. */
  around: { pointerEvents: "box-none", _web: { pointerEvents: "none" } },
  /** Something on the row that is pressed itself. */
  onTop: { _web: { pointerEvents: "auto" } },
  surfaceSidebar: {},
  surfaceSidebarHover: { backgroundColor: colors.surfaceSidebarHover },
  surfaceSidebarSelected: { backgroundColor: colors.surfaceSidebarSelected },
  lifted: {
    borderWidth: borderWidth[1],
    borderColor: colors.border,
    // The border takes nothing of the row's room.
    margin: -borderWidth[1],
    transform: [{ scale: 1.02 }],
    ...shadow.md,
  },
}));
