/** Where the focus was when an overlay opened, and, if that was in an overlay too, where it had been before that one. */
export interface FocusOrigin {
  element: HTMLElement | null;
  outer: FocusOrigin | undefined;
}

const openOverlays = new Map<HTMLElement, FocusOrigin>();

/** Ask for it before the overlay is in the page: afterwards its own field may already have the focus. */
export function focusOrigin(): FocusOrigin {
  const { activeElement } = document;
  const element = activeElement instanceof HTMLElement ? activeElement : null;
  const around = [...openOverlays].findLast(([view]) => view.contains(element));
  return { element, outer: around?.[1] };
}

/**
 * Moves the focus into an overlay. The returned function gives it back, first of all to `preferred`, unless the user
 * has taken it elsewhere.
 */
export function moveFocusInto(
  view: HTMLElement,
  origin: FocusOrigin,
  preferred: () => HTMLElement | null = () => null,
): () => void {
  openOverlays.set(view, origin);
  if (!view.contains(document.activeElement)) view.focus({ preventScroll: true });
  return () => {
    openOverlays.delete(view);
    const { activeElement, body } = document;
    if (activeElement && activeElement !== body && !view.contains(activeElement)) return;
    // A dialog opened from a menu outlives the menu: then the focus goes to what had opened that.
    const candidates = [preferred()];
    for (let from: FocusOrigin | undefined = origin; from; from = from.outer) candidates.push(from.element);
    candidates.find(takesFocus);
  };
}

function takesFocus(element: HTMLElement | null): boolean {
  if (!element?.isConnected || element === document.body) return false;
  element.focus({ preventScroll: true });
  return document.activeElement === element;
}

const focusable = "a[href], button, input, textarea, select, iframe, [contenteditable], [tabindex]";

/** Lets Tab go round inside the view. True when it moved the focus, false when the browser should. */
export function keepTabInside(view: HTMLElement, backwards: boolean): boolean {
  const stops = [...view.querySelectorAll<HTMLElement>(focusable)].filter(
    (element) => element.tabIndex >= 0 && !element.matches(":disabled") && element.checkVisibility(),
  );
  const last = backwards ? stops[0] : stops.at(-1);
  const active = document.activeElement;
  const atEnd = !active || active === last || !view.contains(active) || (backwards && active === view);
  if (!atEnd && stops.length > 0) return false;
  (backwards ? stops.at(-1) : stops[0])?.focus();
  return true;
}
