import { isRecord } from "@/base/is-record";
import { isImeComposingKeyboardEvent } from "../keyboard/is-ime-composing";

/** A pressed key; the page's own keyboard events fit. */
export interface OverlayKeyEvent {
  key: string;
  code: string;
  shiftKey: boolean;
  ctrlKey: boolean;
  metaKey: boolean;
  altKey: boolean;
  isComposing: boolean;
  keyCode: number;
  /** The key is held down. */
  repeat?: boolean;
  target?: unknown;
  preventDefault(): void;
  stopPropagation(): void;
}

export interface StackedOverlay {
  /** The overlay with the highest number has the keys; of equals, the one that came last. */
  layer: number;
  /** Answers true when it handled the key. */
  onKeyDown: (event: OverlayKeyEvent) => boolean;
}

const overlays: StackedOverlay[] = [];
/** The overlays listen by themselves and the global shortcuts offer them each key too: it must act once. */
const answers = new WeakMap<OverlayKeyEvent, boolean>();

/** Puts an open overlay in line for the keys; the returned function takes it out. */
export function registerOverlay(overlay: StackedOverlay): () => void {
  overlays.push(overlay);
  return () => {
    overlays.splice(overlays.indexOf(overlay), 1);
  };
}

export function hasActiveWebOverlay(): boolean {
  return overlays.length > 0;
}

export function isTopOverlay(overlay: StackedOverlay | null): boolean {
  return overlay !== null && topOverlay() === overlay;
}

function topOverlay(): StackedOverlay | undefined {
  return overlays.reduce<StackedOverlay | undefined>(
    (top, overlay) => (top && top.layer > overlay.layer ? top : overlay),
    undefined,
  );
}

/**
 * A text of several lines takes an Enter that is held down. Anywhere else it has opened the overlay or chosen in it, and
 * must not go on to choose what comes next; nor may Escape go on to close what lies below.
 */
function isDone({ key, repeat, target }: OverlayKeyEvent): boolean {
  const isWriting = isRecord(target) && (target["tagName"] === "TEXTAREA" || target["isContentEditable"] === true);
  return repeat === true && (key === "Escape" || (key === "Enter" && !isWriting));
}

/** Gives the key to the top-most open overlay. True when that handled it, which should end all other handling. */
export function dispatchTopWebOverlayKeyDown(event: OverlayKeyEvent): boolean {
  const known = answers.get(event);
  if (known !== undefined) return known;
  const handled = !isImeComposingKeyboardEvent(event) && offerTo(topOverlay(), event);
  answers.set(event, handled);
  return handled;
}

function offerTo(overlay: StackedOverlay | undefined, event: OverlayKeyEvent): boolean {
  if (!overlay || !isDone(event)) return overlay?.onKeyDown(event) ?? false;
  event.preventDefault();
  event.stopPropagation();
  return true;
}

/** A key handler for an overlay that knows only Escape. */
export function closeOnEscape(close: () => void): StackedOverlay["onKeyDown"] {
  return (event) => {
    if (event.key !== "Escape") return false;
    event.preventDefault();
    event.stopPropagation();
    close();
    return true;
  };
}
