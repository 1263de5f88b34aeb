import { getDesktopHost } from "./desktop-bridge";

/**
 * While something would be lost, the browser asks before it closes the page. The desktop window would stay open without a
 * word, so it is not kept. Gives back what ends it.
 */
export function askBeforeLeaving(wouldLose: () => boolean): () => void {
  if (getDesktopHost()) return () => {};
  const ask = (event: BeforeUnloadEvent) => {
    if (wouldLose()) event.preventDefault();
  };
  window.addEventListener("beforeunload", ask);
  return () => window.removeEventListener("beforeunload", ask);
}
