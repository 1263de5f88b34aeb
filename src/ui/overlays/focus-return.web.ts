/** Where the focus was when an overlay opened, and, if that was in an overlay too, where it had been before that one. */
export interface FocusOrigin {
  element: HTMLElement | null;
  outer: FocusOrigin | undefined;
  /** What stands around the element, the nearest first: where it has gone, the focus goes there. */
  neighbours: HTMLElement[];
}

const openOverlays = new Map<HTMLElement, FocusOrigin>();

/** Ask for it before the overlay is in the page: afterwards its own field may already have the focus. */
export function focusOrigin(): FocusOrigin {
  const { activeElement } = document;
  const element = activeElement instanceof HTMLElement ? activeElement : null;
  const around = [...openOverlays].findLast(([view]) => view.contains(element));
  return { element, outer: around?.[1], neighbours: element ? findNeighbours(element) : [] };
}

const focusable = "a[href], button, input, textarea, select, iframe, [contenteditable], [tabindex]";

/** Of equally near ones, such as the rows before and after, the later comes first. */
function findNeighbours(element: HTMLElement): HTMLElement[] {
  const stops = [...document.querySelectorAll<HTMLElement>(focusable)].filter(({ tabIndex }) => tabIndex >= 0);
  const index = stops.indexOf(element);
  if (index === -1) return [];
  const around = [...stops.slice(index + 1, index + 20), ...stops.slice(Math.max(0, index - 20), index).toReversed()];
  const stepsTo = (other: HTMLElement) => {
    let steps = 0;
    for (let at: Element | null = element; at && !at.contains(other); at = at.parentElement) steps += 1;
    return steps;
  };
  return around
    .map((stop) => ({ stop, steps: stepsTo(stop) }))
    .toSorted((a, b) => a.steps - b.steps)
    .map(({ stop }) => stop);
}

/**
 * Moves the focus into an overlay. The returned function gives it back, first of all to `preferred`, unless the user
 * has taken it elsewhere. Without `returnsFocus` only the overlays that have opened from this one give it back there.
 */
export function moveFocusInto(
  view: HTMLElement,
  origin: FocusOrigin,
  preferred: () => HTMLElement | null = () => null,
  returnsFocus = true,
): () => void {
  openOverlays.set(view, origin);
  if (!view.contains(document.activeElement)) view.focus({ preventScroll: true });
  return () => {
    openOverlays.delete(view);
    if (!returnsFocus) return;
    const { activeElement, body } = document;
    if (activeElement && activeElement !== body && !view.contains(activeElement)) return;
    // A dialog opened from a menu outlives the menu: then the focus goes to what had opened that.
    const candidates = [preferred()];
    const neighbours: HTMLElement[] = [];
    for (let from: FocusOrigin | undefined = origin; from; from = from.outer) {
      candidates.push(from.element, ...findTwins(from.element));
      neighbours.push(...from.neighbours);
    }
    // Where nothing takes it, the next screen has not come yet.
    const holder = [...candidates, ...neighbours].find(takesFocus) ?? origin.element;
    if (holder) moveFocusOnceGone(holder, neighbours);
  };
}

/** The same control on other screens, such as the button that opens the sidebar. */
function findTwins(element: HTMLElement | null): HTMLElement[] {
  return element?.id ? [...document.querySelectorAll<HTMLElement>(`#${CSS.escape(element.id)}`)] : [];
}

/**
 * A chosen action may take away the row that had the focus, or its whole screen, at once or when the host has answered.
 */
export function moveFocusOnceGone(holder: HTMLElement, neighbours: HTMLElement[]): void {
  const look = () => {
    if (document.activeElement !== document.body || (holder.isConnected && holder.checkVisibility())) return;
    [...findTwins(holder), ...neighbours].find(takesFocus);
  };
  const observer = new MutationObserver(look);
  const noticeLoss = ({ relatedTarget }: FocusEvent) => {
    if (!relatedTarget) look(); // Else something is getting the focus, such as a field of the next screen.
  };
  const stop = () => {
    observer.disconnect();
    document.removeEventListener("focusin", stop);
    document.removeEventListener("focusout", noticeLoss);
  };
  observer.observe(document.body, { childList: true, subtree: true });
  document.addEventListener("focusin", stop);
  // A screen that is only hidden takes nothing out of the page.
  document.addEventListener("focusout", noticeLoss);
}

function takesFocus(element: HTMLElement | null): boolean {
  if (!element?.isConnected || element === document.body) return false;
  element.focus({ preventScroll: true });
  return document.activeElement === element;
}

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
