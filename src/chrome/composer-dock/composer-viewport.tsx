import { createContext, use } from "react";
import { View, type LayoutChangeEvent, type ViewProps } from "react-native";
import { useKeyboardShift } from "@/ui/keyboard/keyboard-shift";
import { AnimatedView, useAnimatedReaction, useAnimatedStyle, useSharedValue, type SharedValue } from "@/ui/animation";
import { updateComposerCapacity, type ComposerSizing } from "./composer-capacity";

const SizingContext = createContext<SharedValue<ComposerSizing | null> | null>(null);

interface Props extends ViewProps {
  /** What its style keeps free at the bottom. */
  bottomInset?: number;
  centered?: boolean;
}

/** Tells the content in it how tall it may be, frame by frame while the keyboard moves, and without being drawn anew. */
export function ComposerViewport({ bottomInset = 0, centered = false, onLayout, ...view }: Props) {
  const { layoutShift } = useKeyboardShift();
  const height = useSharedValue(0);
  const sizing = useSharedValue<ComposerSizing | null>(null);
  useAnimatedReaction(
    () => ({ height: height.get(), keyboardShift: layoutShift.get(), bottomInset, centered }),
    (geometry) => {
      if (geometry.height > 0) sizing.set(updateComposerCapacity(sizing.get(), geometry));
    },
    [bottomInset, centered],
  );
  const measure = (event: LayoutChangeEvent) => {
    height.set(event.nativeEvent.layout.height);
    onLayout?.(event);
  };
  return (
    <SizingContext value={sizing}>
      <View testID="composer-viewport" {...view} collapsable={false} onLayout={measure} />
    </SizingContext>
  );
}

/** Grows as far as the viewport has room. */
export function ComposerViewportContent({ style, ...view }: ViewProps) {
  const sizing = use(SizingContext);
  if (!sizing) throw new Error("ComposerViewportContent requires ComposerViewport");
  const limit = useAnimatedStyle(() => {
    const known = sizing.get();
    return known ? { maxHeight: known.capacity } : {};
  });
  return <AnimatedView testID="composer-viewport-content" {...view} style={[style, limit]} />;
}
