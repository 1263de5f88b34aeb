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

/** Gives back what ends it. */
export function subscribeAppActivelyVisible(listener: () => void): () => void {
  const unsubscribe = subscribeAppVisible(listener);
  window.addEventListener("focus", listener);
  window.addEventListener("blur", listener);
  return () => {
    unsubscribe();
    window.removeEventListener("focus", listener);
    window.removeEventListener("blur", listener);
  };
}
