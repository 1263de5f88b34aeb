import {
  DndContext,
  KeyboardSensor,
  MouseSensor,
  TouchSensor,
  closestCenter,
  useSensor,
  useSensors,
  type DragEndEvent,
  type Modifier,
} from "@dnd-kit/core";
import {
  SortableContext,
  arrayMove,
  sortableKeyboardCoordinates,
  useSortable,
  verticalListSortingStrategy,
} from "@dnd-kit/sortable";
import { createContext, memo, use, useEffect, useRef, useState, type ReactNode } from "react";
import { usePrefersReducedMotion } from "@/device/reduced-motion";
import { guardDragListeners, keepEventsOfDrag } from "./drag-listeners";
import type { DraggableItemState, DraggableListProps } from "./draggable-list-props";
import { useDragTexts } from "./use-drag-texts";

// A shorter way is a click. A finger that moves at once scrolls, and one that rests takes the item up.
const mouseOptions = { activationConstraint: { distance: 6 } };
const touchOptions = { activationConstraint: { delay: 250, tolerance: 8 } };
// Enter and Space press the item; M takes it up, to be moved with the arrow keys.
const keyboardOptions = {
  coordinateGetter: sortableKeyboardCoordinates,
  keyboardCodes: { start: ["KeyM"], cancel: ["Escape"], end: ["Enter", "Space", "KeyM"] },
};

const makingRoom = { duration: 180, easing: "ease" };
const onlyVertically: Modifier[] = [({ transform }) => ({ ...transform, x: 0 })];
const autoScroll = { threshold: { x: 0, y: 0.15 } };

/**
 * A vertical list whose items can be dragged into another order, with a mouse, a finger or the keyboard. It is as high as
 * its items: whatever is around it scrolls.
 */
export function DraggableList<Item>({ data, keyExtractor, renderItem, onDragEnd, testID }: DraggableListProps<Item>) {
  // The new order stands at once, and until the owner has followed.
  const [dropped, setDropped] = useState<{ data: readonly Item[]; items: readonly Item[] } | null>(null);
  const [isDragging, setIsDragging] = useState(false);
  const items = dropped?.data === data ? dropped.items : data;
  const ids = items.map(keyExtractor);
  const prefersReducedMotion = usePrefersReducedMotion();
  const list = useRef<HTMLDivElement>(null);
  const sensors = useSensors(
    useSensor(MouseSensor, mouseOptions),
    useSensor(TouchSensor, touchOptions),
    useSensor(KeyboardSensor, keyboardOptions),
  );

  useEffect(() => {
    const element = list.current;
    return isDragging && element ? keepEventsOfDrag(element) : undefined;
  }, [isDragging]);

  function drop({ active, over }: DragEndEvent): void {
    setIsDragging(false);
    const from = ids.indexOf(String(active.id));
    const to = over ? ids.indexOf(String(over.id)) : from;
    // The item may have left the list while it was dragged.
    if (from === -1) return;
    const moved = arrayMove([...items], from, to === -1 ? from : to);
    setDropped({ data, items: moved });
    onDragEnd(moved);
  }

  return (
    <DndContext
      sensors={sensors}
      collisionDetection={closestCenter}
      modifiers={onlyVertically}
      autoScroll={autoScroll}
      accessibility={useDragTexts(ids)}
      onDragStart={() => setIsDragging(true)}
      onDragCancel={() => setIsDragging(false)}
      onDragEnd={drop}
    >
      <SortableContext items={ids} strategy={verticalListSortingStrategy}>
        <div ref={list} data-testid={testID}>
          {items.map((item, index) => (
            <ListItem
              key={ids[index]}
              id={ids[index]!}
              item={item}
              renderItem={renderItem}
              isAnimated={!prefersReducedMotion}
            />
          ))}
        </div>
      </SortableContext>
    </DndContext>
  );
}

type DrawItem = (state: DraggableItemState) => ReactNode;
const DrawItemContext = createContext<DrawItem>(() => null);

interface ListItemProps<Item> extends Pick<DraggableListProps<Item>, "renderItem"> {
  id: string;
  item: Item;
  isAnimated: boolean;
}

/**
 * `MovingPlace` is what a drag moves, and the item's content stands in it. The function that draws the content passes
 * `MovingPlace` by in a context: so moving does not draw the content, and new content does not draw `MovingPlace`.
 */
function ListItem<Item>({ id, item, renderItem, isAnimated }: ListItemProps<Item>) {
  const draw: DrawItem = (state) => renderItem(item, state);
  return (
    <DrawItemContext value={draw}>
      <MovingPlace id={id} isAnimated={isAnimated} />
    </DrawItemContext>
  );
}

const MovingPlace = memo(function MovingPlace({ id, isAnimated }: { id: string; isAnimated: boolean }) {
  const { attributes, listeners, setNodeRef, transform, transition, isDragging } = useSortable({
    id,
    transition: isAnimated ? makingRoom : null,
  });
  const { "aria-describedby": instructions } = attributes;
  const dragHandle = { "aria-describedby": instructions, ...guardDragListeners(listeners) };
  return (
    <div
      ref={setNodeRef}
      style={{
        position: "relative",
        zIndex: isDragging ? 1 : undefined,
        transform: transform ? `translateY(${Math.round(transform.y)}px)` : undefined,
        transition,
      }}
    >
      <ItemContent isDragging={isDragging} dragHandle={dragHandle} />
    </div>
  );
});

const ItemContent = memo(function ItemContent(state: DraggableItemState) {
  return use(DrawItemContext)(state);
});
