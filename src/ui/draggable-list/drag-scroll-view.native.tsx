import { createContext, type ComponentProps } from "react";
import Animated, { useAnimatedRef, type AnimatedRef } from "react-native-reanimated";
import type { ScrollView } from "../scroll-view";

/** What scrolls while an item is held at its edge. */
export const DragScrollContext = createContext<AnimatedRef<Animated.ScrollView> | undefined>(undefined);

/** Scrolls what holds draggable lists, and goes on when an item is dragged to its edge. */
export function DragScrollView(props: ComponentProps<typeof ScrollView>) {
  const scroller = useAnimatedRef<Animated.ScrollView>();
  return (
    <DragScrollContext value={scroller}>
      <Animated.ScrollView ref={scroller} keyboardShouldPersistTaps="handled" {...props} />
    </DragScrollContext>
  );
}
