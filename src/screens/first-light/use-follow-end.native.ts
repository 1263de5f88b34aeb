import { useRef } from "react";
import type { NativeScrollEvent, NativeSyntheticEvent, ScrollViewInstance } from "react-native";

/** How far above the end one may be and still want to see what is new. */
const NEAR = 80;
/** So long after a touch, in milliseconds, the list grows because of it. */
const UNFOLDING = 300;

/** Keeps a list at its end while it grows, unless the person has scrolled up from there or opens something in it. */
export function useFollowEnd() {
  const ref = useRef<ScrollViewInstance>(null);
  const isAtEnd = useRef(true);
  const isHeld = useRef(false);
  const view = useRef({ top: 0, height: 0 });
  const touchedAt = useRef(0);
  const follow = () => {
    if (isAtEnd.current && !isHeld.current) ref.current?.scrollToEnd({ animated: false });
  };
  const noticeEnd = (contentHeight: number) => {
    isAtEnd.current = view.current.top + view.current.height >= contentHeight - NEAR;
  };
  return {
    scrollToEnd: () => {
      isAtEnd.current = true;
      follow();
    },
    keepPlace() {}, // the list does it
    list: {
      ref,
      maintainVisibleContentPosition: { minIndexForVisible: 2 },
      scrollEventThrottle: 32,
      onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
        const { contentOffset, contentSize, layoutMeasurement } = nativeEvent;
        view.current = { top: contentOffset.y, height: layoutMeasurement.height };
        noticeEnd(contentSize.height);
      },
      // Nothing is pulled away from under a finger that scrolls.
      onScrollBeginDrag: () => void (isHeld.current = true),
      onScrollEndDrag: () => void (isHeld.current = false),
      onLayout: follow,
      // What was touched stays where it is while it unfolds.
      onTouchEnd: () => void (touchedAt.current = Date.now()),
      onContentSizeChange(_width: number, height: number) {
        if (Date.now() - touchedAt.current < UNFOLDING) noticeEnd(height);
        else follow();
      },
    },
  };
}
