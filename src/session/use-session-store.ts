import { useStoreWhileActive } from "@/device/panel-activity";
import { sessionStore, type SessionStoreState } from "./session-store";

function useSelected<Slice>(
  select: (state: SessionStoreState) => Slice,
  isEqual?: (before: Slice, after: Slice) => boolean,
): Slice {
  return useStoreWhileActive(sessionStore, select, isEqual);
}

/**
 * Draws anew when the selected part changes, in a hidden panel once it is shown. The store itself stands behind
 * `getState`, `setState` and `subscribe`.
 */
export const useSessionStore = Object.assign(useSelected, sessionStore);
