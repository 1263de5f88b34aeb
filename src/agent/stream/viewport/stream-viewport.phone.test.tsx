import { act, render } from "@testing-library/react";
import type { ComponentProps, Ref } from "react";
import { useImperativeHandle } from "react";
import type { FlatList } from "react-native";
import { expect, test, vi } from "vitest";
import "@/ui/register-themes";
import type { StreamItem } from "@/session/timeline/stream-item";
import type { StreamViewportHandle } from "../strategy/stream-viewport-props";
import { StreamViewport } from "./stream-viewport";

type ListProps = ComponentProps<typeof FlatList<StreamItem>>;

const phone = vi.hoisted(() => ({ list: {} as ListProps, scrolls: [] as number[] }));
vi.mock("react-native", async (load) => ({
  ...(await load<typeof import("react-native")>()),
  FlatList({ ref, ...props }: ListProps & { ref: Ref<unknown> }) {
    phone.list = props;
    useImperativeHandle(ref, () => ({
      scrollToOffset: ({ offset }: { offset: number }) => void phone.scrolls.push(offset),
    }));
    return null;
  },
}));
vi.mock("@/ui/keyboard/keyboard-shift", () => ({
  useKeyboardStreamInset: () => ({ contentContainerPaddingBottom: 0 }),
}));

const item = (id: string): StreamItem => ({ kind: "assistant_message", id, timestamp: new Date(0), text: id });

test("new rows push up what is at the end, leave alone what is read, and older ones are asked for once", async () => {
  const viewportRef: { current: StreamViewportHandle | null } = { current: null };
  const onNearBottomChange = vi.fn<(isNearBottom: boolean) => void>();
  const onNearHistoryStart = vi.fn<() => Promise<boolean>>().mockResolvedValue(true);
  render(
    <StreamViewport
      isMobileBreakpoint
      agentId="a"
      segments={{ historyVirtualized: [], historyMounted: [item("2"), item("1")], liveHead: [item("3")] }}
      renderRow={() => null}
      liveAuxiliary={null}
      listEmptyComponent={null}
      viewportRef={viewportRef}
      onNearBottomChange={onNearBottomChange}
      onNearHistoryStart={onNearHistoryStart}
      isLoadingOlderHistory={false}
      hasOlderHistory
      olderHistoryProgressKey="1"
    />,
  );
  const scroll = (y: number) =>
    act(() => {
      const size = { width: 390, height: 700 };
      const nativeEvent = {
        contentOffset: { x: 0, y },
        contentSize: { width: 390, height: 3000 },
        layoutMeasurement: size,
      };
      phone.list.onScroll?.({ nativeEvent } as never);
    });
  const holdsPlace = () => phone.list.maintainVisibleContentPosition !== undefined;
  expect(Array.from(phone.list.data!).map(({ id }) => id)).toEqual(["3", "2", "1"]);

  scroll(20);
  expect(holdsPlace()).toBe(false);
  phone.list.onContentSizeChange?.(390, 3100);
  expect(phone.scrolls).toEqual([0]);

  scroll(2290);
  // Not by the row that grows.
  expect(phone.list.maintainVisibleContentPosition?.minIndexForVisible).toBe(1);
  expect(onNearHistoryStart).not.toHaveBeenCalled();
  phone.list.onScrollBeginDrag?.({} as never);
  scroll(2295);
  expect(onNearHistoryStart).toHaveBeenCalledTimes(1);

  act(() => viewportRef.current!.scrollToBottom());
  for (const offset of [1500, 400, 0]) scroll(offset);
  expect(holdsPlace()).toBe(false);
  expect(onNearBottomChange.mock.calls).toEqual([[false], [true]]);

  // Pushed a little, the view glides on from the end, and nothing takes it back there.
  phone.scrolls = [];
  phone.list.onScrollBeginDrag?.({} as never);
  scroll(20);
  phone.list.onScrollEndDrag?.({} as never);
  phone.list.onMomentumScrollBegin?.({} as never);
  await new Promise((resolve) => requestAnimationFrame(resolve));
  phone.list.onContentSizeChange?.(390, 3200);
  expect(phone.scrolls).toEqual([]);
  phone.list.onMomentumScrollEnd?.({} as never);
  phone.list.onContentSizeChange?.(390, 3300);
  expect(phone.scrolls).toEqual([0]);
});
