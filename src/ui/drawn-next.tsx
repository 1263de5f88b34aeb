import { useDeferredValue, type ReactNode } from "react";

/**
 * Is drawn right after what stands around it, so that what people came for is there first. Only for what leaves
 * everything else in its place.
 */
export function DrawnNext({ children }: { children: ReactNode }) {
  return useDeferredValue(true, false) && children;
}
