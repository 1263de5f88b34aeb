import { useState } from "react";

/** Counts how often a dialog has opened: as its content's key, it gives each opening a fresh form. */
export function useOpenings(visible: boolean): number {
  const [openings, setOpenings] = useState({ wasVisible: false, count: 0 });
  if (visible !== openings.wasVisible) {
    setOpenings({ wasVisible: visible, count: openings.count + (visible ? 1 : 0) });
  }
  return openings.count;
}
