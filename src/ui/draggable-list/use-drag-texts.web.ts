/*
 * Builds the instructions and announcements that dnd-kit gives to screen readers, with places
 * counted from the current ids.
 */
import type { DndContextProps } from "@dnd-kit/core";
import { useTranslation } from "react-i18next";

/** What a screen reader says while an item is moved. */
export function useDragTexts(ids: readonly string[]): DndContextProps["accessibility"] {
  const { t } = useTranslation();
  // Places count from 1: the last of three ids is told as 3 of 3.
  const tell = (id: string | number | undefined) =>
    t("common.dragging.position", { position: ids.indexOf(String(id)) + 1, count: ids.length });
  return {
    screenReaderInstructions: { draggable: t("common.dragging.instructions") },
    announcements: {
      onDragStart: ({ active }) => tell(active.id),
      // The place told is that of the item being passed over, since `ids` keeps its order until
      // the drop. Over nothing, nothing is said.
      onDragOver: ({ over }) => (over ? tell(over.id) : undefined),
      onDragEnd: ({ over }) => (over ? tell(over.id) : undefined),
      onDragCancel: ({ active }) => tell(active.id),
    },
  };
}
