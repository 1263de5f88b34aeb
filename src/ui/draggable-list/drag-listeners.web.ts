import type { DraggableSyntheticListeners } from "@dnd-kit/core";
import type { KeyboardEvent, SyntheticEvent } from "react";

const isShortcut = (event: Partial<KeyboardEvent>) => Boolean(event.ctrlKey || event.metaKey || event.altKey);

/**
 * React also passes on what happens in a menu or a dialog that was opened from inside an item, wherever on the page that
 * stands: typing and pressing there must not take the item up.
 */
export function guardDragListeners(listeners: DraggableSyntheticListeners): object {
  return Object.fromEntries(
    Object.entries(listeners ?? {}).map(([name, listener]) => [
      name,
      (event: SyntheticEvent) => {
        const isInside = event.target instanceof Node && event.currentTarget.contains(event.target);
        if (isInside && !(name === "onKeyDown" && isShortcut(event as KeyboardEvent))) listener(event);
      },
    ]),
  );
}
