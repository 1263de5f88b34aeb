import type { HostInstance } from "react-native";
import type { Rect } from "../overlays/floating-types";

/** Tells once where a view stands in the window. */
export function measurePainted(view: HostInstance, tell: (place: Rect) => void): void {
  view.measureInWindow((x, y, width, height) => tell({ x, y, width, height }));
}
