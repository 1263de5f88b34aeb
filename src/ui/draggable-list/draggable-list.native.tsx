import { use, useState } from "react";
import { useTranslation } from "react-i18next";
import { View, type AccessibilityActionEvent } from "react-native";
import Sortable from "react-native-sortables";
import { usePrefersReducedMotion } from "@/device/reduced-motion";
import { useStableEvent } from "../use-stable-event";
import { CanBeDragged } from "./drag-handle";
import { DragScrollContext } from "./drag-scroll-view";
import type { DraggableListProps } from "./draggable-list-props";

/** A finger that rests this long takes the item up. One that moves before scrolls. */
const HOLD_MS = 250;

/**
 * A vertical list whose items can be dragged into another order, with a finger that has rested on them or by a screen
 * reader. It is as high as its items: whatever is around it scrolls.
 */
export function DraggableList<Item>({ data, keyExtractor, renderItem, onDragEnd, testID }: DraggableListProps<Item>) {
  const [draggedKey, setDraggedKey] = useState<string | null>(null);
  const duration = usePrefersReducedMotion() ? 0 : 180;
  const step = useStableEvent((from: number, by: number) => {
    const item = data[from];
    if (item) onDragEnd(data.toSpliced(from, 1).toSpliced(from + by, 0, item));
  });
  return (
    <View testID={testID}>
      <CanBeDragged value>
        <Sortable.Grid
          data={[...data]}
          keyExtractor={keyExtractor}
          renderItem={({ item, index }) => (
            <ListItem
              item={item}
              renderItem={renderItem}
              isDragging={keyExtractor(item) === draggedKey}
              index={index}
              count={data.length}
              onStep={step}
            />
          )}
          onDragStart={({ key }) => setDraggedKey(key)}
          onDragEnd={({ data: items }) => {
            setDraggedKey(null);
            onDragEnd(items);
          }}
          customHandle
          scrollableRef={use(DragScrollContext)}
          dragActivationDelay={HOLD_MS}
          overDrag="none"
          enableActiveItemSnap={false}
          // How a dragged item looks is its own affair.
          activeItemScale={1}
          activeItemShadowOpacity={0}
          inactiveItemOpacity={1}
          activationAnimationDuration={duration}
          dropAnimationDuration={duration}
          itemsLayoutTransitionMode="reorder"
          itemEntering={null}
          itemExiting={null}
        />
      </CanBeDragged>
    </View>
  );
}

interface ListItemProps<Item> extends Pick<DraggableListProps<Item>, "renderItem"> {
  item: Item;
  isDragging: boolean;
  index: number;
  count: number;
  /** Moves the item at this place up or down. */
  onStep: (from: number, by: number) => void;
}

/** Keeps what the item gets the same for as long as its place is the same. */
function ListItem<Item>({ item, renderItem, isDragging, index, count, onStep }: ListItemProps<Item>) {
  const { t } = useTranslation();
  const dragHandle = {
    // The press that takes the item up is over with that, and opens nothing.
    longPressDelayMs: HOLD_MS,
    accessibilityActions: [
      ...(index > 0 ? [{ name: "moveUp", label: t("common.dragging.up") }] : []),
      ...(index < count - 1 ? [{ name: "moveDown", label: t("common.dragging.down") }] : []),
    ],
    onAccessibilityAction({ nativeEvent }: AccessibilityActionEvent) {
      if (nativeEvent.actionName === "moveUp") onStep(index, -1);
      if (nativeEvent.actionName === "moveDown") onStep(index, 1);
    },
  };
  return renderItem(item, { isDragging, dragHandle });
}
