import { useSyncExternalStore } from "react";
import { getIsAppVisible, subscribeAppVisible } from "./app-visibility";

export function useAppVisible(): boolean {
  return useSyncExternalStore(subscribeAppVisible, getIsAppVisible);
}
