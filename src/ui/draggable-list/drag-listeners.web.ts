import type { DraggableSyntheticListeners } from "@dnd-kit/core";
import type { KeyboardEvent as ReactKeyboardEvent, SyntheticEvent } from "react";
import { registerOverlay, type OverlayKeyEvent } from "../overlays/overlay-stack";

const isShortcut = (event: Partial<ReactKeyboardEvent>) => Boolean(event.ctrlKey || event.metaKey || event.altKey);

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
        if (isInside && !(name === "onKeyDown" && isShortcut(event as ReactKeyboardEvent))) listener(event);
      },
    ]),
  );
}

const keepTouch = (event: TouchEvent) => event.stopPropagation();

function handOverKey(event: OverlayKeyEvent): void {
  event.preventDefault();
  event.stopPropagation();
  // The drag listens for keys on the document.
  document.dispatchEvent(new KeyboardEvent("keydown", { key: event.key, code: event.code }));
}

/** Wherever the focus is, Escape lets go of what is dragged. Otherwise it would also stop the agent at work. */
function takeEscape(event: OverlayKeyEvent): boolean {
  if (event.key !== "Escape") return false;
  // The key that is handed over comes by here as well.
  if (event.target !== document) handOverKey(event);
  return true;
}

/**
 * While something in the list is dragged, its events are for the drag alone: a side panel around the list would follow the
 * finger, and the keys that put an item down would press it. Gives back what ends that.
 */
export function keepEventsOfDrag(list: HTMLElement): () => void {
  list.addEventListener("touchmove", keepTouch);
  list.addEventListener("keydown", handOverKey);
  const releaseEscape = registerOverlay({ layer: Infinity, onKeyDown: takeEscape });
  return () => {
    releaseEscape();
    list.removeEventListener("touchmove", keepTouch);
    list.removeEventListener("keydown", handOverKey);
  };
}
