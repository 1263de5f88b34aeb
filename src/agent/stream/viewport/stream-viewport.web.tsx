import {
  memo,
  startTransition,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  type CSSProperties,
  type ReactNode,
} from "react";
import { flushSync } from "react-dom";
import type { StreamItem } from "@/session/timeline/stream-item";
import { DomOverlayScrollbar } from "@/ui/overlay-scrollbar/dom-overlay-scrollbar";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { useThemeWhileActive } from "@/ui/theme/use-theme-while-active";
import { useStableEvent } from "@/ui/use-stable-event";
import { getStreamItemMessageId } from "../presentation/presented-item";
import {
  DEFAULT_MOUNTED_RECENT_STREAM_ITEMS,
  DEFAULT_WEB_PARTIAL_VIRTUALIZATION_THRESHOLD,
  findMountedWindowStart,
  MOST_MOUNTED_STREAM_ITEMS,
} from "../strategy/mounted-window";
import type { StreamViewportProps } from "../strategy/stream-viewport-props";
import { OLDER_HISTORY_SLOT_HEIGHT, OlderHistorySlot } from "./older-history-slot";
import { RowTable, type RowHeights } from "./row-table";
import { StreamScroller } from "./stream-scroller";
import { useOlderHistory } from "./use-older-history";

const PADDING = 16;
const MOBILE_PADDING = 8;
/** Where the rows begin within the content. */
const ROWS_TOP = PADDING + OLDER_HISTORY_SLOT_HEIGHT;

/** A conversation on a page: it runs from the oldest row to the newest, and draws of a long history what is looked at. */
export function StreamViewport({
  segments: { historyVirtualized, historyMounted, liveHead },
  renderRow,
  liveAuxiliary,
  listEmptyComponent,
  viewportRef,
  onNearBottomChange,
  onReadingPositionChange,
  initialSpot = null,
  onLeave,
  isMobileBreakpoint,
  ...pagination
}: StreamViewportProps & { isMobileBreakpoint: boolean }) {
  const isActive = useRetainedPanelActive();
  const { surface0 } = useThemeWhileActive().colors;
  const list = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const scroller = useRef<StreamScroller>(null);

  const [heights] = useState<RowHeights>(() => new Map());
  const table = useMemo(() => {
    // On a narrow page the model leaves it to the view which rows are drawn, as it does on a phone.
    const isLong = historyMounted.length > DEFAULT_WEB_PARTIAL_VIRTUALIZATION_THRESHOLD;
    const start = isLong ? findMountedWindowStart(historyMounted, DEFAULT_MOUNTED_RECENT_STREAM_ITEMS) : 0;
    const items = [...historyVirtualized, ...historyMounted];
    return new RowTable({
      items,
      mountedFrom: Math.max(historyVirtualized.length + start, items.length - MOST_MOUNTED_STREAM_ITEMS),
      known: heights,
      isNarrow: isMobileBreakpoint,
    });
  }, [historyVirtualized, historyMounted, heights, isMobileBreakpoint]);
  const noticeHeight = useStableEvent((id: string, height: number) => {
    heights.set(id, height);
    table.setHeight(id, height);
  });
  const [drawn, setDrawn] = useState({ table, range: { from: table.mountedFrom, to: table.mountedFrom } });
  const range = table.adopt(drawn.range, drawn.table);
  const wanted = useRef(drawn);
  const drawRows = useStableEvent((top: number, viewHeight: number, isJump = false) => {
    const [rowsTop, before] = [top - ROWS_TOP, wanted.current];
    const next = table.getRange(rowsTop, viewHeight, table.adopt(before.range, before.table));
    if (next !== before.range) wanted.current = { table, range: next };
    // Rows that are missing in view are drawn at once, all others when there is time.
    const now = isJump ? next : table.cover(rowsTop, viewHeight, range);
    const isMissing = now.from !== range.from || now.to !== range.to;
    if (isMissing) flushSync(() => setDrawn({ table, range: now }));
    if (now !== next && (isMissing || next !== before.range)) startTransition(() => setDrawn(wanted.current));
    return isMissing;
  });

  // The distance is measured from one view below the oldest row, so that older rows are fetched before the reader
  // gets there. Otherwise scrolling up would stop at the oldest row again and again.
  const getDistance = useStableEvent(() => {
    const { top, viewHeight } = scroller.current?.getView() ?? { top: 0, viewHeight: 0 };
    return viewHeight > 0 ? Math.max(0, top - viewHeight) : null;
  });
  const { olderHistory, isLoadingOlder } = useOlderHistory(pagination, getDistance);

  const tellNearEnd = useStableEvent(onNearBottomChange);
  const tellRead = useStableEvent((itemId: string | null) => onReadingPositionChange?.(itemId));
  /** Gives whether there is such an item. The selector is for its row. */
  const jumpTo = useStableEvent((isSought: (item: StreamItem) => boolean, selector: string, inset?: number) => {
    const index = table.items.findIndex(isSought);
    if (index < 0 && !liveHead.some(isSought)) return false;
    const findRow = () => content.current?.querySelector(selector) ?? null;
    const estimatedTop = ROWS_TOP + table.heightOf({ from: 0, to: Math.max(0, index) });
    // The caller may be drawing, and the row may have to be drawn at once.
    queueMicrotask(() => scroller.current?.jumpTo(findRow, estimatedTop, inset));
    return true;
  });
  const scrollToMessage = useStableEvent((messageId: string) => {
    const isPart = (item: StreamItem) => getStreamItemMessageId(item) === messageId;
    if (!jumpTo(isPart, `[data-message-id="${CSS.escape(messageId)}"]`)) scroller.current?.leaveEnd();
  });
  const restore = useStableEvent(() => {
    if (!initialSpot) return;
    const { itemId, top } = initialSpot;
    jumpTo(({ id }) => id === itemId, `[data-history-row-id="${CSS.escape(itemId)}"]`, top);
  });
  const leave = useStableEvent((left: StreamScroller) => onLeave?.(left.getSpot()));
  useLayoutEffect(() => {
    const created = new StreamScroller({
      list: list.current!,
      content: content.current!,
      onRowHeight: noticeHeight,
      drawRows,
      onNearEndChange: tellNearEnd,
      onRead: tellRead,
      onMove: () => olderHistory.evaluate(),
      onReachUp: () => olderHistory.rearm(),
    });
    scroller.current = created;
    const handle = { scrollToBottom: () => created.scrollToEnd(), scrollToMessage };
    viewportRef.current = handle;
    restore();
    return () => {
      leave(created);
      if (viewportRef.current === handle) viewportRef.current = null;
    };
  }, [noticeHeight, drawRows, tellNearEnd, tellRead, olderHistory, scrollToMessage, viewportRef, restore, leave]);
  useLayoutEffect(() => {
    if (!isActive) return;
    scroller.current!.resume();
    return () => {
      scroller.current!.pause();
      olderHistory.pause();
    };
  }, [isActive, olderHistory]);
  useLayoutEffect(() => scroller.current!.watchRows());

  const row = (item: StreamItem) => (
    <Row key={item.id} item={item}>
      {renderRow(item)}
    </Row>
  );
  const { items, mountedFrom } = table;
  const first = Math.min(range.from, mountedFrom);
  const last = Math.min(range.to, mountedFrom);
  const above = table.heightOf({ from: 0, to: first });
  const between = table.heightOf({ from: last, to: mountedFrom });
  const isEmpty = Boolean(listEmptyComponent) && items.length === 0 && liveHead.length === 0;
  return (
    <div style={styles.frame}>
      <div
        ref={list}
        id={`agent-chat-scroll-${historyVirtualized.length > 0 ? "web-dom-virtualized" : "web-dom-scroll"}`}
        data-testid="conversation"
        data-overlay-scrollbar={isMobileBreakpoint ? undefined : true}
        // Without a background of its own, a scrolling element has the browser paint the whole page anew for each
        // frame on screens of ordinary resolution.
        style={{ ...(isMobileBreakpoint ? styles.list : styles.listWithOverlay), backgroundColor: surface0 }}
      >
        <div
          ref={content}
          style={{ ...(isMobileBreakpoint ? styles.mobileContent : styles.content), ...(isEmpty && styles.filling) }}
        >
          <OlderHistorySlot isLoading={isLoadingOlder} />
          {/* One list: a row stays the same element from its first word until it is far out of sight. */}
          {[
            <div key="above" style={{ height: above }} />,
            ...items.slice(first, last).map(row),
            <div key="between" style={{ height: between }} />,
            ...items.slice(mountedFrom).map(row),
            ...liveHead.map(row),
          ]}
          {isEmpty && listEmptyComponent}
          {liveAuxiliary}
        </div>
      </div>
      {!isMobileBreakpoint && <DomOverlayScrollbar list={list} onUserScrollUp={() => scroller.current?.leaveEnd()} />}
    </div>
  );
}

const Row = memo(function Row({ item, children }: { item: StreamItem; children: ReactNode }) {
  return (
    <div data-history-row-id={item.id} data-message-id={getStreamItemMessageId(item)} style={styles.row}>
      {children}
    </div>
  );
});

/**
 * Whether rows can be isolated, so that a change in one has the others neither laid out nor painted anew. Buttons and
 * focus rings reach out of their row, and browsers without this property would cut them off.
 */
const canPaintAlone = CSS.supports("overflow-clip-margin", "1px");

const list = {
  height: "100%",
  overflowX: "hidden",
  overflowY: "auto",
  overscrollBehaviorY: "contain",
  // The scroller holds the place itself, in every browser.
  overflowAnchor: "none",
} satisfies CSSProperties;
const content = { boxSizing: "border-box", paddingBlock: PADDING } satisfies CSSProperties;

const styles = {
  frame: { position: "relative", flex: 1, minWidth: 0, minHeight: 0 },
  list,
  listWithOverlay: { ...list, scrollbarWidth: "none" },
  content: { ...content, paddingInline: PADDING },
  mobileContent: { ...content, paddingInline: MOBILE_PADDING },
  row: canPaintAlone ? { contain: "layout paint style", overflowClipMargin: PADDING } : {},
  filling: { display: "flex", flexDirection: "column", minHeight: "100%" },
} satisfies Record<string, CSSProperties>;
