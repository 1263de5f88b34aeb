import { useSyncExternalStore } from "react";

const query = () => window.matchMedia("(pointer: fine)");

function subscribe(onChange: () => void) {
  const pointer = query();
  pointer.addEventListener("change", onChange);
  return () => pointer.removeEventListener("change", onChange);
}

/** True while the main pointer is a mouse or a trackpad. */
export function useHasFinePointer(): boolean {
  return useSyncExternalStore(subscribe, () => query().matches);
}
