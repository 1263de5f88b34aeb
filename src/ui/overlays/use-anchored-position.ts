import { dequal } from "dequal";
import { useCallback, useEffect, useState, type RefObject } from "react";
import { useWindowDimensions, type HostInstance } from "react-native";
import { flip, offset, shift, size, useFloating } from "./floating";
import { keepSide } from "./keep-side";
import type { Align, Anchor, Floating, Rect, Side } from "./floating-types";

export interface AnchoredPlace {
  /** The view that the surface belongs to. */
  anchorRef: RefObject<HostInstance | null>;
  /** A place to use in the view's stead, such as where the pointer was. */
  anchorRect?: Rect | null;
  side: Side;
  align: Align;
  /** The gap to the anchor; below 0 the two overlap. */
  offset: number;
  /** For content that changes: the side is left only where less height than this is free there. */
  minHeight?: number;
}

interface Room {
  width: number;
  height: number;
  anchorWidth: number;
}

/** What stays free between a surface and the window's upper and lower edge. */
const EDGE = 8;

/**
 * A key can open the menu of a button that was scrolled out of the window, and a window can get so low that the place of
 * a press lies below it. Such a place counts as right behind the window's edge, so that the surface can be seen.
 */
function placeInWindow({ x, y, width, height }: Rect, windowHeight: number): Anchor {
  const top = Math.max(-height, Math.min(y, windowHeight));
  const placed = { x, y: top, width, height, left: x, top, right: x + width, bottom: top + height };
  return { getBoundingClientRect: () => placed };
}

/**
 * Places a surface beside its anchor and keeps it there, on the other side where this one has no room, and in the
 * window always. Give `setSurface` to the surface as its reference. `room` is the most it may take.
 */
export function useAnchoredPosition(place: AnchoredPlace, horizontalPadding: number, verticalPadding = EDGE) {
  const { anchorRef, anchorRect, side, align, offset: gap, minHeight } = place;
  const [anchor, setAnchor] = useState<Anchor | null>(null);
  const [surface, setSurface] = useState<HostInstance | null>(null);
  const [room, setRoom] = useState<Room>();
  const padding = { top: verticalPadding, bottom: verticalPadding, left: horizontalPadding, right: horizontalPadding };

  const { height: windowHeight } = useWindowDimensions();
  // After the commit: an anchor around the surface's owner has its reference only then.
  useEffect(
    () => setAnchor(anchorRect ? placeInWindow(anchorRect, windowHeight) : anchorRef.current),
    [anchorRect, anchorRef, windowHeight],
  );

  const floating: Floating = useFloating(
    align === "center" ? side : `${side}-${align}`,
    [
      offset(gap),
      minHeight === undefined ? flip({ padding }) : keepSide(minHeight, verticalPadding),
      // Beside its anchor a surface would rather cover it than leave the window.
      shift({ padding, crossAxis: side === "left" || side === "right" }),
      size({
        padding,
        apply: ({ availableWidth, availableHeight, rects }) => {
          const next = {
            width: Math.floor(availableWidth),
            height: Math.floor(availableHeight),
            anchorWidth: rects.reference.width,
          };
          // Without the comparison, measuring and drawing would go on for ever.
          setRoom((old) => (dequal(old, next) ? old : next));
        },
      }),
    ],
    anchor,
    surface,
  );
  return {
    ...floating,
    room,
    // Views take their reference away and give it again at every drawing: only the view itself counts.
    setSurface: useCallback((view: HostInstance | null) => {
      if (view) setSurface(view);
    }, []),
  };
}
