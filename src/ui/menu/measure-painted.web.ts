import type { HostInstance } from "react-native";
import { domElement } from "../dom-element";
import type { Rect } from "../overlays/floating-types";

/**
 * Tells once where a view stands in the window as it is painted next. At any other moment something above it may have
 * grown already, while the list around it is put back in place only right before the paint.
 */
export function measurePainted(view: HostInstance, tell: (place: Rect) => void): void {
  const observer = new IntersectionObserver(([entry]) => {
    observer.disconnect();
    tell(entry!.boundingClientRect);
  });
  observer.observe(domElement(view)!);
}
