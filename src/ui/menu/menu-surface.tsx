import { Suspense } from "react";
import { useRetainedPanelActive } from "../retained-panel";
import { lazySheet } from "../sheets/lazy-sheet";
import { useEver } from "../use-ever";
import { useMenuContext } from "./menu-context";
import { MenuPopoverSurface } from "./menu-popover-surface";
import type { MenuSurfaceProps } from "./menu-surface-props";

const { Sheet: MenuSheetSurface, useAhead } = lazySheet(() => import("./menu-sheet-surface"));

/** Shows a menu's rows, beside its trigger or in a sheet. In a hidden panel it shows nothing. */
export function MenuSurface(props: MenuSurfaceProps) {
  const isActive = useRetainedPanelActive();
  const { open, presentation } = useMenuContext("MenuSurface");
  useAhead(presentation === "sheet");
  const wasOpen = useEver(open);

  if (!isActive || !wasOpen) return null;
  if (presentation === "popover") return open && <MenuPopoverSurface {...props} />;
  return (
    <Suspense>
      <MenuSheetSurface {...props} />
    </Suspense>
  );
}
