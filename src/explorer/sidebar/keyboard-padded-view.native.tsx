import Animated from "react-native-reanimated";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { usePanelStore } from "@/panels/panel-state/use-panel-store";
import { shouldUseCompactExplorerKeyboardPadding, useKeyboardShiftStyle } from "@/ui/keyboard/keyboard-shift";
import type { KeyboardPaddedViewProps } from "./keyboard-padded-view-props";

/** Ends above the phone's keyboard, or else above its home bar. */
export function KeyboardPaddedView({ isGit, children }: KeyboardPaddedViewProps) {
  const explorerTab = usePanelStore((panels) => panels.explorerTab);
  const enabled = shouldUseCompactExplorerKeyboardPadding({ isGit, explorerTab });
  const { style } = useKeyboardShiftStyle({ mode: "padding", enabled });
  const { bottom } = useSafeAreaInsets();
  return <Animated.View style={[fill, { paddingBottom: bottom }, style]}>{children}</Animated.View>;
}

const fill = { flex: 1 } as const;
