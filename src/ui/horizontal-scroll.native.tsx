import { createContext, use, useEffect, useRef, type ReactNode } from "react";
import type { NativeScrollEvent, NativeSyntheticEvent } from "react-native";
import { useSharedValue, type SharedValue } from "react-native-reanimated";

const ScrolledTouchContext = createContext<SharedValue<boolean> | null>(null);

/**
 * Lets a swipe know that it began on content that was scrolled sideways: to the right the finger then goes back to the
 * start of a long line, and should not pull in a panel.
 */
export function HorizontalScrollProvider({ children }: { children: ReactNode }) {
  return <ScrolledTouchContext value={useSharedValue(false)}>{children}</ScrolledTouchContext>;
}

/** True while a finger is on content that it has scrolled before. Read it in worklets. */
export function useScrolledContentTouch(): SharedValue<boolean> {
  const touch = use(ScrolledTouchContext);
  if (!touch) throw new Error("useScrolledContentTouch must be used within HorizontalScrollProvider");
  return touch;
}

/** For a view that scrolls sideways, and may begin scrolled. */
export function useHorizontalScrollReports(start = 0) {
  const isOnScrolled = use(ScrolledTouchContext);
  const offset = useRef(start);
  const remember = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    offset.current = nativeEvent.contentOffset.x;
  };
  const letGo = () => isOnScrolled?.set(false);
  // Lines can go while a finger is on them, and then never hear of its end.
  useEffect(() => () => isOnScrolled?.set(false), [isOnScrolled]);
  return {
    onScrollEndDrag: remember,
    onMomentumScrollEnd: remember,
    onTouchStart: () => isOnScrolled?.set(offset.current > 1),
    onTouchEnd: letGo,
    onTouchCancel: letGo,
  };
}
