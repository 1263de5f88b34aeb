import { Children, useRef, type ReactNode, type Ref } from "react";

interface ScrollableList {
  scrollToEnd: (options: { animated: boolean }) => void;
}

/** Keeps a list at its newest row as rows come. A row that unfolds moves nothing. */
export function useFollowedRows<List extends ScrollableList>(
  rows: ReactNode,
): { ref: Ref<List>; onContentSizeChange: () => void } {
  const list = useRef<List>(null);
  const followedCount = useRef(0);
  const count = Children.count(rows);
  return {
    ref: list,
    onContentSizeChange: () => {
      if (followedCount.current === count) return;
      followedCount.current = count;
      list.current?.scrollToEnd({ animated: false });
    },
  };
}
