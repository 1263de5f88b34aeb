import { useRef, type ComponentProps } from "react";
import type { ScrollViewInstance } from "react-native";
import type { ScrollView } from "./scroll-view";

/** So far above the end, in pixels, somebody still counts as being there. */
const NEAR_END = 24;

/** For a ScrollView that grows at its end: keeps that in sight, until the person scrolls away from it. */
export function useFollowedEnd(isFollowed: boolean) {
  const view = useRef<ScrollViewInstance>(null);
  const isAtEnd = useRef(true);
  return {
    ref: view,
    scrollEventThrottle: 16,
    onScroll({ nativeEvent: { contentOffset, contentSize, layoutMeasurement } }) {
      isAtEnd.current = contentSize.height - layoutMeasurement.height - contentOffset.y < NEAR_END;
    },
    onContentSizeChange() {
      if (isFollowed && isAtEnd.current) view.current?.scrollToEnd({ animated: false });
    },
  } satisfies ComponentProps<typeof ScrollView>;
}
