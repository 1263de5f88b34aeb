/**
 * For a finger that has opened a menu by resting: when it leaves, the browser would still make a tap of it, on whatever
 * the menu has put under it.
 */
export function endTouchWithoutTap(): void {
  const touch = new AbortController();
  const end = (event: TouchEvent) => {
    touch.abort();
    if (event.cancelable) event.preventDefault();
  };
  for (const type of ["touchend", "touchcancel"] as const)
    window.addEventListener(type, end, { capture: true, passive: false, signal: touch.signal });
}
