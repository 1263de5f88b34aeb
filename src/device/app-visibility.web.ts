export function getIsAppVisible(): boolean {
  return document.visibilityState === "visible";
}

/** Whether someone is at it, rather than at another window beside it. */
export function getIsAppActivelyVisible(): boolean {
  return getIsAppVisible() && document.hasFocus();
}

/** Gives back what ends it. */
export function subscribeAppVisible(listener: () => void): () => void {
  document.addEventListener("visibilitychange", listener);
  return () => document.removeEventListener("visibilitychange", listener);
}
