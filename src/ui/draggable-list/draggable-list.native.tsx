import { Fragment } from "react";
import { View } from "react-native";
import type { DraggableItemState, DraggableListProps } from "./draggable-list-props";

const atRest: DraggableItemState = { isDragging: false, dragHandle: {} };

/** Shows its items in their order. On a phone they cannot be dragged yet. */
export function DraggableList<Item>({ data, keyExtractor, renderItem, testID }: DraggableListProps<Item>) {
  return (
    <View testID={testID}>
      {data.map((item) => (
        <Fragment key={keyExtractor(item)}>{renderItem(item, atRest)}</Fragment>
      ))}
    </View>
  );
}
