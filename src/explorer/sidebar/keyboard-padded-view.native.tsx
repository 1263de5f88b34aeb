import { useSafeAreaInsets } from "react-native-safe-area-context";
import { usePanelStore } from "@/panels/panel-state/use-panel-store";
import { AnimatedView, useAnimatedStyle } from "@/ui/animation";
import { shouldUseCompactExplorerKeyboardPadding, useKeyboardShift } from "@/ui/keyboard/keyboard-shift";
import type { KeyboardPaddedViewProps } from "./keyboard-padded-view-props";

/**
 * Ends above the phone's keyboard or, without one, above its home bar. The list of changes reaches down to the edge,
 * since it leaves room for both itself.
 */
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
