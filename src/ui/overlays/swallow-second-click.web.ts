/** Browsers count clicks that follow each other in less time. */
const DOUBLE_CLICK_MS = 500;

/** For what goes away as it is pressed: the second press of a double click is not meant for what lies below. */
export function swallowSecondClick(): void {
  const listeners = new AbortController();
  const { signal } = listeners;
  const hear = (event: MouseEvent) => {
    listeners.abort();
    if (event.detail < 2) return;
    event.preventDefault();
    event.stopPropagation();
  };
  window.addEventListener("click", hear, { signal, capture: true });
  setTimeout(() => listeners.abort(), DOUBLE_CLICK_MS);
}
