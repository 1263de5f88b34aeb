import type { ReactNode } from "react";
import type { AnchoredSurfaceProps } from "../overlays/anchored-surface";

/** One sub-page. All levels stand in one list: which page opens which is told by where its sub-trigger stands. */
export interface MenuPageEntry {
  id: string;
  title: string;
  content: ReactNode;
  /** False: opens by a press only, and while it is open, hovering closes nothing. */
  hoverIntent?: boolean;
}

type PopoverProps = Pick<
  AnchoredSurfaceProps,
  "offset" | "width" | "minWidth" | "maxWidth" | "maxHeight" | "fullWidth" | "horizontalPadding" | "scrollable"
>;

export interface MenuSurfaceProps extends PopoverProps {
  /** The rows of the root page. */
  children: ReactNode;
  pages?: MenuPageEntry[];
  testID?: string;
  side?: "bottom" | "top";
  align?: "start" | "end";
  /** The menu's name, shown where it is a sheet. */
  sheetTitle?: string;
}
