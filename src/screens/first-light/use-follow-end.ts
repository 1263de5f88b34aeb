import { useRef, type ComponentRef } from "react";
import type { LayoutChangeEvent, NativeScrollEvent, NativeSyntheticEvent, ScrollView } from "react-native";

/** How far above the end one may be and still want to see what is new. */
const NEAR = 80;
/** So long after a press, in milliseconds, the list grows because of it. */
const UNFOLDING = 300;

/** Keeps a list at its end while it grows, unless the person has scrolled away from there or opens something in it. */
export function useFollowEnd() {
  const ref = useRef<ComponentRef<typeof ScrollView>>(null);
  const isAtEnd = useRef(true);
  const view = useRef({ top: 0, height: 0 });
  const pressedAt = useRef(0);
  const follow = () => {
    if (isAtEnd.current) ref.current?.scrollToEnd({ animated: false });
  };
  const noticeEnd = (contentHeight: number) => {
    isAtEnd.current = view.current.top + view.current.height >= contentHeight - NEAR;
  };
  const noticePress = () => {
    pressedAt.current = Date.now();
  };
  return {
    scrollToEnd: () => {
      isAtEnd.current = true;
      follow();
    },
    list: {
      ref,
      scrollEventThrottle: 32,
      onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
        const { contentOffset, contentSize, layoutMeasurement } = nativeEvent;
        view.current = { top: contentOffset.y, height: layoutMeasurement.height };
        noticeEnd(contentSize.height);
      },
      onLayout({ nativeEvent }: LayoutChangeEvent) {
        view.current.height = nativeEvent.layout.height;
        follow();
      },
      // What was pressed stays where it is while it unfolds.
      onPointerUp: noticePress,
      onTouchEnd: noticePress,
      onKeyDownCapture: noticePress,
      onContentSizeChange(_width: number, height: number) {
        if (Date.now() - pressedAt.current < UNFOLDING) noticeEnd(height);
        else follow();
      },
    },
  };
}
