import { useLayoutEffect, useState } from "react";
import { useSharedValue, type SharedValue } from "react-native-reanimated";
import { scheduleOnUI } from "react-native-worklets";
import { registerStepListener, unregisterStepListener } from "./synced-loader-clock";
import { getSyncedLoaderStep } from "./synced-loader-steps";

let lastListenerId = 0;

/** The step that a loader shows. */
export function useSyncedLoaderStep(isMoving: boolean): SharedValue<number> {
  const [firstStep] = useState(() => (isMoving ? getSyncedLoaderStep(Date.now()) : 0));
  const [listenerId] = useState(() => (lastListenerId += 1));
  const step = useSharedValue(firstStep);
  const isRegistered = useSharedValue(false);
  // Before the paint, so that no loader is seen at another step than the others.
  useLayoutEffect(() => {
    if (!isMoving) return;
    scheduleOnUI(registerStepListener, step, isRegistered, listenerId);
    return () => scheduleOnUI(unregisterStepListener, isRegistered, listenerId);
  }, [isMoving, step, isRegistered, listenerId]);
  return step;
}
