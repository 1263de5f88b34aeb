/*
 * Turns boxes by one shared angle taken from the wall clock, so all stand alike and a box that
 * comes back joins at the current angle. A box is registered while its panel is active and reduced
 * motion is not preferred. The count of registered boxes keeps the frame loop alive.
 */
import { useLayoutEffect, type ReactNode } from "react";
import Animated, { makeMutable, useAnimatedStyle, useSharedValue, type SharedValue } from "react-native-reanimated";
import { scheduleOnUI } from "react-native-worklets";
import { usePrefersReducedMotion } from "@/device/reduced-motion";
import { useRetainedPanelActive } from "../retained-panel";
import { getStatusRingRotation } from "./status-ring-geometry";

// All of this is read and written on the UI side alone. One frame callback turns all rings, and none runs without any.
const rotation = makeMutable(0);
const turningCount = makeMutable(0);
const isRunning = makeMutable(false);

function turn(): void {
  "worklet";
  // The loop ends itself in the frame after the last box has left. A box that registers before
  // that frame finds `isRunning` still true and starts no second loop.
  if (turningCount.get() === 0) {
    isRunning.set(false);
    return;
  }
  rotation.set(getStatusRingRotation(Date.now()));
  requestAnimationFrame(turn);
}

function register(isRegistered: SharedValue<boolean>): void {
  "worklet";
  if (isRegistered.get()) return;
  isRegistered.set(true);
  turningCount.set(turningCount.get() + 1);
  if (isRunning.get()) return;
  isRunning.set(true);
  // Called at once, not in the next frame: after a pause the angle is still that of the last turn.
  turn();
}

function unregister(isRegistered: SharedValue<boolean>): void {
  "worklet";
  // The flag belongs to one box, so a repeated call cannot lower the count twice and stop the loop
  // for the others.
  if (!isRegistered.get()) return;
  isRegistered.set(false);
  turningCount.set(turningCount.get() - 1);
}

export function TurningBox({ size, children }: { size: number; children: ReactNode }) {
  const isActive = useRetainedPanelActive();
  const prefersReducedMotion = usePrefersReducedMotion();
  const isTurning = isActive && !prefersReducedMotion;
  const isRegistered = useSharedValue(false);
  useLayoutEffect(() => {
    if (!isTurning) return;
    scheduleOnUI(register, isRegistered);
    return () => scheduleOnUI(unregister, isRegistered);
  }, [isTurning, isRegistered]);
  const turned = useAnimatedStyle(() => ({ transform: [{ rotate: `${rotation.get()}deg` }] }), []);
  return (
    <Animated.View style={[{ position: "absolute", width: size, height: size }, turned]}>{children}</Animated.View>
  );
}
