import { createContext, use, type ReactNode } from "react";
import Sortable from "react-native-sortables";

/** True within a draggable list: the same rows stand in other lists too. */
export const CanBeDragged = createContext(false);

/** Stands around the pressable by which an item is taken, and follows the finger on it. */
export function DragHandle({ children }: { children: ReactNode }) {
  return use(CanBeDragged) ? <Sortable.Handle>{children}</Sortable.Handle> : children;
}
