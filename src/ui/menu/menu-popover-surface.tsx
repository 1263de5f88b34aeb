/*
 * Draws an open menu as anchored surfaces in one overlay: its own page beside the trigger's
 * measured place, and a flyout for each open sub-page. The path in the menu's context decides
 * which pages are open, while `pages` supplies their content and the anchors tell where each one
 * stands. Hovering goes through a provider that narrows the shared handlers by each page's
 * `hoverIntent`.
 */
import { useEffect, useState, type RefObject } from "react";
import { Dimensions, type HostInstance } from "react-native";
import { isNative } from "@/device/platform";
import { AnchoredSurface, type AnchoredSurfaceProps } from "../overlays/anchored-surface";
import type { Rect } from "../overlays/floating-types";
import { MenuOverlay } from "./menu-overlay";
import { useMenuContext, type MenuContextValue } from "./menu-context";
import { MenuPage } from "./menu-page";
import { measurePainted } from "./measure-painted";
import type { MenuPageEntry, MenuSurfaceProps } from "./menu-surface-props";
import { MenuSurfaceProvider, useMenuSurface, useSubAnchors } from "./menu-surface-context";
import { unlessFinger } from "./unless-finger";

const noPages: MenuPageEntry[] = [];

/**
 * Where the trigger was when its menu opened. The menu stays there: what is chosen in it can move the trigger away, and
 * then the rows would move from under the pointer.
 */
function useTriggerPlace({ open, triggerRef }: Pick<MenuContextValue, "open" | "triggerRef">): Rect | null {
  // Null until the first measurement arrives; the surface then has just the trigger's ref to go
  // by.
  const [place, setPlace] = useState<Rect | null>(null);
  useEffect(() => {
    if (!open) return;
    const measure = () => {
      if (triggerRef.current) measurePainted(triggerRef.current, setPlace);
    };
    measure();
    // A new window size can move the trigger itself, so here the place is taken anew.
    const resizing = Dimensions.addEventListener("change", measure);
    return () => {
      resizing.remove();
      // Else the next opening would start from the place of the last one.
      setPlace(null);
    };
  }, [open, triggerRef]);
  return place;
}

/** An open menu beside its trigger, with each open sub-page beside the row that opened it. */
export function MenuPopoverSurface({
  children,
  pages = noPages,
  testID,
  minWidth = 180,
  maxHeight,
  // A page scrolls all that is too high for the window; a phone that lies on its side has room for five rows.
  scrollable = isNative,
  horizontalPadding = 16,
  sheetTitle,
  ...place
}: MenuSurfaceProps) {
  const menu = useMenuContext("MenuSurface");
  const triggerPlace = useTriggerPlace(menu);
  const { anchors, surface } = useSubAnchors(menu);
  const pageOf = (id: string) => pages.find((page) => page.id === id);
  // The depth is the position in the path, not in the result: in ["a", "b"] with no entry for "a",
  // "b" still gets depth 1.
  const openPages = menu.path.flatMap((id, depth) => {
    const page = pageOf(id);
    return page ? [{ page, depth }] : [];
  });
  // One such page is enough to keep all open pages from closing when the pointer leaves.
  const isHoverLocked = openPages.some(({ page }) => page.hoverIntent === false);
  const close = () => menu.setOpen(false);
  const size = { minWidth, maxHeight, scrollable };
  // A rectangle set in the menu's context goes before the trigger's measured place.
  return (
    <MenuSurfaceProvider
      value={{
        ...surface,
        // Must follow the spread to replace the shared handler. Only an explicit false stops the
        // opening; a page without `hoverIntent` still opens.
        hoverOpen: (page) => pageOf(page.id)?.hoverIntent !== false && surface.hoverOpen(page),
        hoverClose: (depth) => !isHoverLocked && surface.hoverClose(depth),
      }}
    >
      <MenuOverlay visible={menu.open} onClose={close} restoreFocusRef={menu.triggerRef}>
        <AnchoredSurface
          {...place}
          {...size}
          open={menu.open}
          onClose={close}
          anchorRect={menu.anchorRect ?? triggerPlace}
          anchorRef={menu.triggerRef}
          horizontalPadding={horizontalPadding}
          role="menu"
          label={sheetTitle}
          testID={testID}
        >
          <MenuPage depth={0}>{children}</MenuPage>
        </AnchoredSurface>
        {openPages.map(({ page, depth }) => (
          <MenuFlyout
            {...size}
            key={page.id}
            page={page}
            depth={depth}
            anchorRef={anchors.get(page.id)}
            testID={testID && `${testID}-${page.id}`}
          />
        ))}
      </MenuOverlay>
    </MenuSurfaceProvider>
  );
}

interface MenuFlyoutProps extends Pick<AnchoredSurfaceProps, "minWidth" | "maxHeight" | "scrollable" | "testID"> {
  page: MenuPageEntry;
  depth: number;
  /**
   * Undefined as long as no anchor is known for the page's id.
   */
  anchorRef: RefObject<HostInstance | null> | undefined;
}

/**
 * Mounted only while its page is in the path, so its surface is always `open`. Closing that
 * surface closes the whole menu, not this page alone.
 */
function MenuFlyout({ page, depth, anchorRef, ...surface }: MenuFlyoutProps) {
  const { setOpen } = useMenuContext("MenuFlyout");
  // Taken from the provider above, so a page that locks hovering also holds here.
  const { cancelHoverClose, hoverClose } = useMenuSurface("MenuFlyout");
  if (!anchorRef) return null;
  // `depth` is that of the page it opened from. For "b" in ["a", "b"] it is 1: leaving calls
  // `hoverClose(1)`, while the rows inside stand at depth 2.
  return (
    <AnchoredSurface
      {...surface}
      open
      onClose={() => setOpen(false)}
      anchorRef={anchorRef}
      side="right"
      offset={-5}
      backdrop={false}
      revision={page.id}
      onPointerEnter={unlessFinger(cancelHoverClose)}
      onPointerLeave={unlessFinger(() => hoverClose(depth))}
      role="menu"
      label={page.title}
    >
      <MenuPage depth={depth + 1}>{page.content}</MenuPage>
    </AnchoredSurface>
  );
}
