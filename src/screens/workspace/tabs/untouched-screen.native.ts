import type { RefObject } from "react";

const touched = { current: false };

/** Nobody can tell here: a keyboard that belongs to a tablet tells its keys to the field alone that has the focus. */
export function useUntouchedScreen(_isShown: boolean): RefObject<boolean> {
  return touched;
}
