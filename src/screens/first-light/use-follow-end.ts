import { useRef, type ComponentRef } from "react";
import type { NativeScrollEvent, NativeSyntheticEvent, ScrollView } from "react-native";

/** How far above the end one may be and still want to see what is new. */
const NEAR = 80;

/** Keeps a list at its end while it grows, unless the person has scrolled away from there. */
export function useFollowEnd() {
  const ref = useRef<ComponentRef<typeof ScrollView>>(null);
  const isAtEnd = useRef(true);
  return {
    ref,
    scrollToEnd: () => ref.current?.scrollToEnd(),
    scrollEventThrottle: 32,
    onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
      const { contentOffset, contentSize, layoutMeasurement } = nativeEvent;
      isAtEnd.current = contentOffset.y + layoutMeasurement.height >= contentSize.height - NEAR;
    },
    onContentSizeChange() {
      if (isAtEnd.current) ref.current?.scrollToEnd({ animated: false });
    },
  };
}
