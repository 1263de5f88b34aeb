/*
 * Fits Floating UI's DOM hook to the Floating shape. Host views are turned into their elements
 * first, as the library measures those.
 */
import { autoUpdate, useFloating as useFloatingElement, type Middleware } from "@floating-ui/react-dom";
import type { HostInstance } from "react-native";
import { domElement } from "../dom-element";
import type { Anchor, Floating, Placement } from "./floating-types";

export { flip, offset, shift, size } from "@floating-ui/react-dom";

export function useFloating(
  placement: Placement,
  middleware: Middleware[],
  anchor: Anchor | null,
  surface: HostInstance | null,
): Floating {
  // An anchor with a measure method is a view; one without is passed as it is, for its
  // getBoundingClientRect. autoUpdate follows changes of size, so no onLayout is returned.
  const {
    x,
    y,
    isPositioned,
    placement: placed,
  } = useFloatingElement({
    open: true,
    placement,
    middleware,
    elements: {
      reference: anchor && ("measure" in anchor ? domElement(anchor) : anchor),
      floating: domElement(surface),
    },
    whileElementsMounted: autoUpdate,
  });
  return { left: x, top: y, placement: placed, isPlaced: isPositioned };
}
