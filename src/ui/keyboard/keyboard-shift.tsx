import { useState, type ReactNode } from "react";
import type { StyleProp, ViewStyle } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import {
  AnimatedView,
  scheduleOnRN,
  useAnimatedReaction,
  useAnimatedStyle,
  useDerivedValue,
  type SharedValue,
} from "../animation";
import { useKeyboardFrame } from "./keyboard-frame";

/** Read these in worklets: they change with every frame of the keyboard's motion. */
export interface KeyboardShiftState {
  /** What the keyboard covers of the window, from below. */
  shift: Pick<SharedValue<number>, "get">;
  /** How far it lifts what already stands clear of the bottom's safe area. */
  layoutShift: Pick<SharedValue<number>, "get">;
  isMoving: Pick<SharedValue<boolean>, "get">;
}

export function useKeyboardShift(): KeyboardShiftState {
  const { height: shift, isMoving } = useKeyboardFrame();
  const { bottom } = useSafeAreaInsets();
  const layoutShift = useDerivedValue(() => Math.max(0, shift.get() - bottom), [shift, bottom]);
  return { shift, layoutShift, isMoving };
}

/** Carries its content up with the keyboard. */
export function KeyboardTranslateView({ style, children }: { style?: StyleProp<ViewStyle>; children: ReactNode }) {
  const { layoutShift } = useKeyboardShift();
  const lifted = useAnimatedStyle(() => ({ transform: [{ translateY: -layoutShift.get() }] }));
  return <AnimatedView style={[style, lifted]}>{children}</AnimatedView>;
}

/** A style that pads a container by what the keyboard covers, while enabled. */
export function useKeyboardShiftStyle({ enabled }: { mode: "padding"; enabled: boolean }) {
  const { shift } = useKeyboardShift();
  const style = useAnimatedStyle(() => (enabled ? { paddingBottom: shift.get() } : {}), [enabled]);
  return { shift, style };
}

/** Room at the far end of an inverted list whose near end the keyboard lifts, so that its oldest rows stay in reach. */
export function useKeyboardStreamInset(): { contentContainerPaddingBottom: number } {
  const { layoutShift, isMoving } = useKeyboardShift();
  const [settled, setSettled] = useState(0);
  useAnimatedReaction(
    () => (isMoving.get() ? null : layoutShift.get()),
    (shift, previous) => {
      if (shift !== null && shift !== previous) scheduleOnRN(setSettled, shift);
    },
  );
  return { contentContainerPaddingBottom: settled };
}

/** The compact explorer makes room for the keyboard itself, but the changes tab's diffs end with room of their own. */
export function shouldUseCompactExplorerKeyboardPadding({
  isGit,
  explorerTab,
}: {
  isGit: boolean;
  explorerTab: "changes" | "files" | "pr";
}): boolean {
  return !isGit || explorerTab !== "changes";
}
