import { useSafeAreaInsets } from "react-native-safe-area-context";
import { usePanelStore } from "@/panels/panel-state/use-panel-store";
import { AnimatedView, useAnimatedStyle } from "@/ui/animation";
import { shouldUseCompactExplorerKeyboardPadding, useKeyboardShift } from "@/ui/keyboard/keyboard-shift";
import type { KeyboardPaddedViewProps } from "./keyboard-padded-view-props";

/** Ends above the phone's keyboard, and else above its home bar. Changes reach down to the edge: they have room for both. */
export function KeyboardPaddedView({ isGit, children }: KeyboardPaddedViewProps) {
  const explorerTab = usePanelStore((panels) => panels.explorerTab);
  const isPadded = shouldUseCompactExplorerKeyboardPadding({ isGit, explorerTab });
  const { shift } = useKeyboardShift();
  const { bottom } = useSafeAreaInsets();
  const padding = useAnimatedStyle(
    () => ({ paddingBottom: isPadded ? Math.max(bottom, shift.get()) : 0 }),
    [isPadded, bottom],
  );
  return <AnimatedView style={[fill, padding]}>{children}</AnimatedView>;
}

const fill = { flex: 1 } as const;
