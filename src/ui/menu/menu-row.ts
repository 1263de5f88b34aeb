import type { Theme } from "../theme/themes";

/** The least height of a menu row, by breakpoint: a finger needs more than a pointer. */
export const MENU_ITEM_HEIGHT = { xs: 44, md: 28 };

/** From a page's edge to where an item's content starts: rows of other kinds line up with items by it. */
export function menuRowContentInset({ spacing, borderWidth }: Theme): number {
  return spacing[1] + borderWidth[1] + spacing[2];
}

/** What items and text fields share. */
export function menuRowGeometry({ spacing, borderWidth, borderRadius }: Theme) {
  return {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    minHeight: MENU_ITEM_HEIGHT,
    marginHorizontal: spacing[1],
    paddingHorizontal: spacing[2],
    paddingVertical: spacing[1],
    borderWidth: borderWidth[1],
    borderColor: "transparent",
    borderRadius: borderRadius.md,
  } as const;
}
