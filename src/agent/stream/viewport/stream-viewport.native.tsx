import { useImperativeHandle, useRef, useState } from "react";
import { FlatList, View, type FlatListInstance, type NativeScrollEvent, type NativeSyntheticEvent } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { StreamItem } from "@/session/timeline/stream-item";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { useKeyboardStreamInset } from "@/ui/keyboard/keyboard-shift";
import { useStableEvent } from "@/ui/use-stable-event";
import type { StreamViewportProps } from "../strategy/stream-viewport-props";
import { OlderHistorySlot } from "./older-history-slot";
import { useOlderHistory } from "./use-older-history";

/** So near to the newest end, the reader follows it. */
const NEAR_END = 32;

const getId = ({ id }: StreamItem) => id;

/**
 * A conversation on a phone. The list is upside down: it begins at the newest end, where new rows push the older ones
 * up. When the reader is further up, the list itself keeps what is being read in its place.
 */
export function StreamViewport({
  segments: { historyVirtualized, historyMounted, liveHead },
  renderRow,
  liveAuxiliary,
  listEmptyComponent,
  viewportRef,
  onNearBottomChange,
  ...pagination
}: StreamViewportProps & { isMobileBreakpoint: boolean }) {
  const list = useRef<FlatListInstance>(null);
  const view = useRef({ offset: 0, height: 0, contentHeight: 0 });
  /** Until the view has come to rest: it glides on when the finger has gone. */
  const isDragged = useRef(false);
  const rest = useRef(0);
  /** On its way to the end, the view passes what is further up. */
  const isReturning = useRef(false);
  const [isFollowing, setFollowing] = useState(true);

  const getDistance = useStableEvent(() => {
    const { offset, height, contentHeight } = view.current;
    return height > 0 && contentHeight > 0 ? contentHeight - height - offset : null;
  });
  const { olderHistory, isLoadingOlder } = useOlderHistory(pagination, getDistance);
  const { contentContainerPaddingBottom } = useKeyboardStreamInset();

  const follow = (next: boolean) => {
    if (next === isFollowing) return;
    setFollowing(next);
    onNearBottomChange(next);
  };
  const scrollToBottom = useStableEvent(() => {
    isReturning.current = view.current.offset > 0;
    follow(true);
    list.current?.scrollToOffset({ offset: 0, animated: true });
  });
  useImperativeHandle(viewportRef, () => ({ scrollToBottom }), [scrollToBottom]);

  function noticeScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
    const { contentOffset, contentSize, layoutMeasurement } = nativeEvent;
    view.current = { offset: contentOffset.y, height: layoutMeasurement.height, contentHeight: contentSize.height };
    if (contentOffset.y <= 1) isReturning.current = false;
    if (!isReturning.current) follow(contentOffset.y <= NEAR_END);
    olderHistory.evaluate();
  }
  function noticeDrag() {
    cancelAnimationFrame(rest.current);
    isDragged.current = true;
    isReturning.current = false;
    olderHistory.rearm();
  }
  function noticeContent(height: number) {
    view.current.contentHeight = height;
    const isBesideEnd = isFollowing && view.current.offset > 0 && !isDragged.current && !isReturning.current;
    if (isBesideEnd) list.current?.scrollToOffset({ offset: 0, animated: false });
    olderHistory.evaluate();
  }

  return (
    <FlatList
      ref={list}
      testID="conversation"
      inverted
      data={[...liveHead, ...historyMounted, ...historyVirtualized]}
      keyExtractor={getId}
      renderItem={({ item }) => <>{renderRow(item)}</>}
      ListHeaderComponent={<>{liveAuxiliary}</>}
      ListFooterComponent={<OlderHistorySlot isLoading={isLoadingOlder} />}
      ListEmptyComponent={listEmptyComponent ? <View style={styles.empty}>{listEmptyComponent}</View> : undefined}
      // Keeps what is being read in its place while rows and words come in below it. The list holds on to the lower
      // edge of one row. That must not be a row that still grows, or everything above it would be pushed up.
      maintainVisibleContentPosition={isFollowing ? undefined : { minIndexForVisible: liveHead.length }}
      initialNumToRender={12}
      windowSize={10}
      removeClippedSubviews={false}
      scrollEventThrottle={16}
      // A tap on the status bar would lead to the oldest row, since the list is upside down.
      scrollsToTop={false}
      keyboardDismissMode="interactive"
      keyboardShouldPersistTaps="handled"
      onScroll={noticeScroll}
      onScrollBeginDrag={noticeDrag}
      onScrollEndDrag={() => void (rest.current = requestAnimationFrame(() => void (isDragged.current = false)))}
      onMomentumScrollBegin={() => cancelAnimationFrame(rest.current)}
      onMomentumScrollEnd={() => void (isDragged.current = false)}
      onLayout={({ nativeEvent }) => {
        view.current.height = nativeEvent.layout.height;
        olderHistory.evaluate();
      }}
      onContentSizeChange={(_width, height) => noticeContent(height)}
      style={styles.list}
      contentContainerStyle={[
        styles.content,
        pagination.hasOlderHistory && styles.draggable,
        inlineDynamicStyle({ paddingBottom: contentContainerPaddingBottom }),
      ]}
    />
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  list: { flex: 1 },
  content: { flexGrow: 1, paddingHorizontal: { xs: spacing[3], md: spacing[4] } },
  // Older rows come to who drags the list, and Android moves none that is no longer than its view.
  draggable: { minHeight: "100.5%" },
  empty: { flexGrow: 1 },
}));
