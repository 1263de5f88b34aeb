import { useState, useSyncExternalStore } from "react";
import { Listeners } from "@/base/listeners";

/** How long a hand has to rest until rows may move below it. */
const REST_MS = 1500;

const listeners = new Listeners();
let rest: ReturnType<typeof setTimeout> | undefined;

/** To be called while somebody looks for a row to press: with each movement over the list, and when it opens. */
export function noteAim(): void {
  clearTimeout(rest);
  rest = setTimeout(() => {
    rest = undefined;
    listeners.call();
  }, REST_MS);
}

const subscribe = (listener: () => void) => listeners.add(listener);

/** The value that was there when somebody began to aim, until they rest: what comes late moves no row away from them. */
export function useSteadyWhileAiming<Value>(current: Value): Value {
  const [shown, setShown] = useState(current);
  // Nothing is drawn for the aiming itself.
  const isHeld = useSyncExternalStore(
    subscribe,
    () => rest !== undefined && shown !== current,
    () => false,
  );
  if (!isHeld && shown !== current) setShown(current);
  return isHeld ? shown : current;
}
