import { createContext, use, useLayoutEffect, useRef } from "react";
import type { PendingPermissionEntry } from "@/session/session-state";
import { useStableEvent } from "@/ui/use-stable-event";
import { getFilledFormsStore } from "./filled-forms-store";
import { followRequests, NO_REQUESTS } from "./request-places";

/** Whether a press is sure to be meant for the request that it meets. */
export const MeantPressContext = createContext<() => boolean>(() => true);

/** The context's value for these requests, which stand below each other. To be called also while there are none. */
export function useMeantPresses(permissions: readonly PendingPermissionEntry[]): () => boolean {
  const places = useRef(NO_REQUESTS);
  // A card that goes after its own answer forgets that in an effect, which comes later than this.
  useLayoutEffect(() => {
    const { settling } = getFilledFormsStore().getState();
    const keys = permissions.map(({ key }) => key);
    places.current = followRequests(places.current, keys, (key) => settling.has(key), performance.now());
  }, [permissions]);
  return useStableEvent(() => performance.now() >= places.current.unsureUntil);
}

/** For whatever answers a request: a press that may have been meant for another one does nothing. */
export function useIfMeant(): (press: () => void) => () => void {
  const isMeant = use(MeantPressContext);
  return (press) => () => {
    if (isMeant()) press();
  };
}
