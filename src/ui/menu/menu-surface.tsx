import { Suspense, useState, type ReactNode } from "react";
import type { AnchoredSurfaceProps } from "../overlays/anchored-surface";
import { useRetainedPanelActive } from "../retained-panel";
import { lazySheet } from "../sheets/lazy-sheet";
import { useMenuContext } from "./menu-context";
import { MenuPopoverSurface } from "./menu-popover-surface";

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

const { Sheet: MenuSheetSurface, useAhead } = lazySheet(() => import("./menu-sheet-surface"));

/** Shows a menu's rows, beside its trigger or in a sheet. In a hidden panel it shows nothing. */
export function MenuSurface(props: MenuSurfaceProps) {
  const isActive = useRetainedPanelActive();
  const { open, presentation } = useMenuContext("MenuSurface");
  useAhead(presentation === "sheet");
  const [wasOpen, setWasOpen] = useState(open);
  if (open && !wasOpen) setWasOpen(true);

  if (!isActive || !wasOpen) return null;
  if (presentation === "popover") return open && <MenuPopoverSurface {...props} />;
  return (
    <Suspense>
      <MenuSheetSurface {...props} />
    </Suspense>
  );
}
