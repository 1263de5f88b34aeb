import { useSyncExternalStore } from "react";

const query = () => window.matchMedia("(prefers-reduced-motion: reduce)");

function subscribe(onChange: () => void) {
  const preference = query();
  preference.addEventListener("change", onChange);
  return () => preference.removeEventListener("change", onChange);
}

/** The person has asked the system for less motion, perhaps just now. */
export function usePrefersReducedMotion(): boolean {
  return useSyncExternalStore(subscribe, () => query().matches);
}
