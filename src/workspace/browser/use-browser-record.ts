/*
 * Lets components read one browser's record from the shared store and learn when the kept browsers
 * have been read.
 */
import { useEffect, useState } from "react";
import { ownEntry } from "@/base/own-entry";
import { useStoreWhileActive } from "@/device/panel-activity";
import type { BrowserRecord } from "./browser-records";
import { getBrowserStore } from "./browser-store";

export function useBrowserRecord(browserId: string): BrowserRecord | null {
  return useStoreWhileActive(getBrowserStore(), ({ browsersById }) => ownEntry(browsersById, browserId) ?? null);
}

/** False until it is known which pages were open before. */
export function useHasReadBrowsers(): boolean {
  const { kept } = getBrowserStore();
  const [isReady, setReady] = useState(kept.isReady);
  useEffect(() => {
    // State starts from the store's present answer, so a component mounted after the reading is
    // ready at its first render.
    if (!isReady) void kept.ready.then(() => setReady(true));
  }, [kept, isReady]);
  return isReady;
}
