import type { ReactNode } from "react";

export interface DraggableItemState {
  isDragging: boolean;
  /** To be spread on the pressable by which the item is taken, within a `DragHandle`. */
  dragHandle: object;
}

export interface DraggableListProps<Item> {
  data: readonly Item[];
  keyExtractor: (item: Item) => string;
  /** Always the same function for as long as it draws the same: with another one, every item is drawn anew. */
  renderItem: (item: Item, state: DraggableItemState) => ReactNode;
  /** Gets all items in their new order, also when that is the old one. */
  onDragEnd: (items: readonly Item[]) => void;
  testID?: string;
}
