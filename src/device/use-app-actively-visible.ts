import { useSyncExternalStore } from "react";
import { getIsAppActivelyVisible, subscribeAppActivelyVisible } from "./app-visibility";

/** Whether someone is at the app, rather than at another window beside it. */
export function useAppActivelyVisible(): boolean {
  return useSyncExternalStore(subscribeAppActivelyVisible, getIsAppActivelyVisible);
}
