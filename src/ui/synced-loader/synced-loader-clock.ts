import { makeMutable, type SharedValue } from "react-native-reanimated";
import { getSyncedLoaderStep } from "./synced-loader-steps";

// All of this is read and written on the UI side alone. One frame callback serves all loaders, and none runs without any.
const sharedStep = makeMutable(0);
const loaderCount = makeMutable(0);
const isRunning = makeMutable(false);

function advanceSharedStep(): void {
  "worklet";
  if (loaderCount.get() === 0) {
    isRunning.set(false);
    return;
  }
  const step = getSyncedLoaderStep(Date.now());
  if (step !== sharedStep.get()) sharedStep.set(step);
  requestAnimationFrame(advanceSharedStep);
}

/** Lets a loader's own step follow that of all others. */
export function registerStepListener(
  step: SharedValue<number>,
  isRegistered: SharedValue<boolean>,
  listenerId: number,
): void {
  "worklet";
  if (isRegistered.get()) return;
  isRegistered.set(true);
  step.set(getSyncedLoaderStep(Date.now()));
  sharedStep.addListener(listenerId, (next) => step.set(next));
  loaderCount.set(loaderCount.get() + 1);
  if (isRunning.get()) return;
  isRunning.set(true);
  sharedStep.set(step.get());
  requestAnimationFrame(advanceSharedStep);
}

export function unregisterStepListener(isRegistered: SharedValue<boolean>, listenerId: number): void {
  "worklet";
  if (!isRegistered.get()) return;
  isRegistered.set(false);
  sharedStep.removeListener(listenerId);
  loaderCount.set(loaderCount.get() - 1);
}
