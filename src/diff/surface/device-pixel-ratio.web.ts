import { useSyncExternalStore } from "react";

function subscribe(listener: () => void): () => void {
  const over = new AbortController();
  function watch(): void {
    // A query is about one ratio only, so a new one is needed after each change.
    const query = matchMedia(`(resolution: ${devicePixelRatio}dppx)`);
    query.addEventListener("change", change, { once: true, signal: over.signal });
  }
  function change(): void {
    watch();
    listener();
  }
  watch();
  return () => over.abort();
}

const getRatio = () => devicePixelRatio;

/** Changes when the page is enlarged, or moved to another screen. */
export function useDevicePixelRatio(): number {
  return useSyncExternalStore(subscribe, getRatio);
}
