import { createContext, use, useEffect, useMemo, useState, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { useStableEvent } from "../use-stable-event";
import type { MenuContextValue } from "./menu-context";
import type { SubPage } from "./menu-path";
import { SubPageHover } from "./sub-page-hover";

/** What a surface does for the rows that open sub-pages. */
export interface MenuSurfaceContextValue {
  /** The sub-page with this id stands beside this view. */
  registerSubAnchor: (id: string, anchor: RefObject<HostInstance | null>) => void;
  hoverOpen: (page: SubPage) => void;
  hoverClose: (depth: number) => void;
  cancelHoverClose: () => void;
  /** The pointer is on its way into the open page. */
  deferHover: () => void;
}

const MenuSurfaceContext = createContext<MenuSurfaceContextValue | null>(null);
export const MenuSurfaceProvider = MenuSurfaceContext.Provider;

export function useMenuSurface(consumer: string): MenuSurfaceContextValue {
  const surface = use(MenuSurfaceContext);
  if (!surface) throw new Error(`${consumer} must be used within <MenuSurface />`);
  return surface;
}

/** The anchors of one surface's sub-pages, and the timers by which the pointer opens and closes them. */
export function useSubAnchors(menu: Pick<MenuContextValue, "openSub" | "closeSub">) {
  const openSub = useStableEvent(menu.openSub);
  const closeSub = useStableEvent(menu.closeSub);
  const [anchors, setAnchors] = useState<ReadonlyMap<string, RefObject<HostInstance | null>>>(new Map());
  const hover = useMemo(() => new SubPageHover({ openSub, closeSub }), [openSub, closeSub]);
  useEffect(() => () => hover.stop(), [hover]);
  const surface = useMemo<MenuSurfaceContextValue>(
    () => ({
      registerSubAnchor: (id, anchor) =>
        setAnchors((known) => (known.get(id) === anchor ? known : new Map(known).set(id, anchor))),
      hoverOpen: (page) => hover.open(page),
      hoverClose: (depth) => hover.close(depth),
      cancelHoverClose: () => hover.cancelClose(),
      deferHover: () => hover.defer(),
    }),
    [hover],
  );
  return { anchors, surface };
}
