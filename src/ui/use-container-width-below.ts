import { useState } from "react";
import type { LayoutChangeEvent } from "react-native";

/** Whether the view that `onLayout` is given to is narrower than this. Drawn anew only when that changes. */
export function useContainerWidthBelow(threshold: number, { initialIsBelow }: { initialIsBelow: boolean }) {
  const [measured, setMeasured] = useState<boolean>();
  const onLayout = ({ nativeEvent }: LayoutChangeEvent) => {
    const { width } = nativeEvent.layout;
    // A hidden view has no width.
    if (width > 0) setMeasured(width < threshold);
  };
  return { onLayout, isBelow: measured ?? initialIsBelow };
}
