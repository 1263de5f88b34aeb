import { useRef, type ComponentProps } from "react";
import type { ScrollViewInstance } from "react-native";
import type { ScrollView } from "./scroll-view";

/** In pixels. So close to the end counts as being there. */
const NEAR_END = 24;

/** For a ScrollView that grows at its end: keeps that in sight, until the person scrolls away from it. */
export function useFollowedEnd(isFollowed: boolean) {
  const view = useRef<ScrollViewInstance>(null);
  const isAtEnd = useRef(true);
  const top = useRef(0);
  return {
    ref: view,
    scrollEventThrottle: 16,
    onScroll({ nativeEvent: { contentOffset, contentSize, layoutMeasurement } }) {
      const { y } = contentOffset;
      const isNearEnd = contentSize.height - layoutMeasurement.height - y < NEAR_END;
      // By the time that a scroll is reported, more content may have come: only scrolling up leaves the end.
      isAtEnd.current = isNearEnd || (isAtEnd.current && y >= top.current);
      top.current = y;
    },
    onContentSizeChange() {
      if (isFollowed && isAtEnd.current) view.current?.scrollToEnd({ animated: false });
    },
  } satisfies ComponentProps<typeof ScrollView>;
}
