/*
 * Fits the native Floating UI hook to the Floating shape, and passes on its middleware for callers
 * to combine.
 */
import { useFloating as useFloatingView, type Middleware } from "@floating-ui/react-native";
import type { HostInstance } from "react-native";
import type { Anchor, Floating, Placement } from "./floating-types";

export { flip, offset, shift, size } from "@floating-ui/react-native";

export function useFloating(
  placement: Placement,
  middleware: Middleware[],
  anchor: Anchor | null,
  surface: HostInstance | null,
): Floating {
  // The hook's update is handed out as onLayout: the view that gets it has its position worked out
  // again whenever its layout changes.
  const {
    x,
    y,
    placement: placed,
    update,
  } = useFloatingView({
    placement,
    middleware,
    sameScrollView: false,
    elements: { reference: anchor, floating: surface },
  });
  // A placed surface keeps its distance from the window's edges.
  return { left: x, top: y, placement: placed, isPlaced: x !== 0 || y !== 0, onLayout: update };
}
