const events = ["touchstart", "touchend", "touchcancel"] as const;

function hear(event: TouchEvent): void {
  // Another finger, beside the one that is meant.
  if (event.type === "touchstart" && event.touches.length > 1) return;
  for (const type of events) window.removeEventListener(type, hear, true);
  if (event.type === "touchend" && event.cancelable) event.preventDefault();
}

/**
 * For an overlay that opens while a finger is down, as after a long press: when the finger leaves, the browser would
 * still make a tap of it, on whatever the overlay has put there. Without a finger it changes nothing.
 */
export function endTouchWithoutTap(): void {
  // Adding the same listener again changes nothing.
  for (const type of events) window.addEventListener(type, hear, { capture: true, passive: type !== "touchend" });
}
