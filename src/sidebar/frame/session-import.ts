import { useSyncExternalStore } from "react";
import { Port } from "@/base/port";

/** Starts the import of a session from elsewhere. Its dialogs stand above the sidebar. */
export const sessionImport = new Port<() => void>();

const subscribe = (listener: () => void) => sessionImport.subscribe(listener);
const getCurrent = () => sessionImport.current;

/** Null while there is nothing to import with. */
export function useSessionImport(): (() => void) | null {
  return useSyncExternalStore(subscribe, getCurrent);
}
