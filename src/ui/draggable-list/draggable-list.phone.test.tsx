import { act, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import "@/i18n/i18n";
import { DraggableList } from "./draggable-list";
import type { DraggableItemState } from "./draggable-list-props";

// No finger drags here: what the library tells of one is told by hand.
type Grid = {
  data: string[];
  renderItem: (row: { item: string; index: number }) => React.ReactNode;
  onDragStart: (drag: { key: string }) => void;
  onDragEnd: (drag: { data: string[] }) => void;
};
/**
 * `vi.mock` is lifted above the imports, so what its factory uses has to be hoisted as well.
 */
const grid = vi.hoisted(() => ({ current: null as unknown }));
vi.mock("react-native-sortables", () => ({
  default: {
    Grid(props: Grid) {
      grid.current = props;
      return props.data.map((item, index) => <div key={item}>{props.renderItem({ item, index })}</div>);
    },
  },
}));
vi.mock("@/device/reduced-motion", () => ({ usePrefersReducedMotion: () => false }));

interface Handle {
  accessibilityActions: { name: string }[];
  onAccessibilityAction: (event: { nativeEvent: { actionName: string } }) => void;
}

test("an item knows that it is dragged, and can also be moved by a screen reader", () => {
  const onDragEnd = vi.fn<(items: readonly string[]) => void>();
  const handles = new Map<string, Handle>();
  const renderItem = (item: string, { isDragging, dragHandle }: DraggableItemState) => {
    handles.set(item, dragHandle as Handle);
    return isDragging ? `${item} is held` : item;
  };
  render(
    <DraggableList
      data={["a", "b", "c"]}
      keyExtractor={(item) => item}
      renderItem={renderItem}
      onDragEnd={onDragEnd}
    />,
  );
  // Taken from the first render. They still work after later ones, as the state setter and the
  // `onDragEnd` mock stay the same.
  const { onDragStart, onDragEnd: drop } = grid.current as Grid;

  act(() => onDragStart({ key: "b" }));
  expect(screen.getByText("b is held")).toBeDefined();
  // The drop reports the new order and also clears the dragged key, so the row is no longer drawn
  // as held.
  act(() => drop({ data: ["b", "a", "c"] }));
  expect(onDragEnd).toHaveBeenLastCalledWith(["b", "a", "c"]);
  expect(screen.queryByText("b is held")).toBeNull();

  // The last item has nothing below it, so it offers no way down.
  expect(handles.get("c")!.accessibilityActions.map(({ name }) => name)).toEqual(["moveUp"]);
  // The owner never took over the dropped order, so `data` is still a, b, c. Taking c out at 2 and
  // putting it in at 1 gives a, c, b.
  handles.get("c")!.onAccessibilityAction({ nativeEvent: { actionName: "moveUp" } });
  expect(onDragEnd).toHaveBeenLastCalledWith(["a", "c", "b"]);
});
