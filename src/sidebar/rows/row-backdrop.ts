export type RowBackdrop = "surfaceSidebar" | "surfaceSidebarHover" | "surfaceSidebarSelected";

interface RowState {
  isDragging: boolean;
  isPressed: boolean;
  selected: boolean;
  isHovered: boolean;
}

/** The surface that a row is drawn in. Marks on it take the same colour, so that they blend in. */
export function getSidebarRowBackdrop({ isDragging, isPressed, selected, isHovered }: RowState): RowBackdrop {
  if (isDragging || isPressed || selected) return "surfaceSidebarSelected";
  return isHovered ? "surfaceSidebarHover" : "surfaceSidebar";
}
