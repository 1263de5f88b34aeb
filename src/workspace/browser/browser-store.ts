/*
 * Holds the browser records in a zustand store, saves them to key-value storage and gives the app
 * one shared instance. The actions run the pure record functions or build on them inside `set`,
 * and `keepStore` is told how to pick, clean and parse what is stored. `getBrowserRecord` gives a
 * one-time read without subscribing.
 */
import { createStore, type StoreApi } from "zustand/vanilla";
import { keepStore, type KeptStore } from "@/base/keep-store";
import type { KeyValueStore } from "@/base/key-value-store";
import { ownEntry } from "@/base/own-entry";
import { newId } from "@/base/random";
import { keyValueStore } from "@/device/key-value-store";
import {
  applyBrowserPatch,
  createBrowserRecord,
  readStoredBrowsers,
  removeBrowserFromIndex,
  sanitizeBrowsersForPersist,
  type BrowserIndex,
  type BrowserPatch,
  type BrowserRecord,
} from "./browser-records";
import { DEFAULT_BROWSER_URL } from "./browser-url";

/** Of all hosts together. Which workspace a browser belongs to is said by the tab that shows it. */
export interface BrowserStoreState extends BrowserIndex {
  createBrowser: (options?: { initialUrl?: string | undefined }) => string;
  updateBrowser: (browserId: string, patch: BrowserPatch) => void;
  removeBrowser: (browserId: string) => void;
}
export type BrowserStore = StoreApi<BrowserStoreState> & { kept: KeptStore };

export function createBrowserStore(storage: KeyValueStore): BrowserStore {
  const store = createStore<BrowserStoreState>()((set) => ({
    browsersById: {},
    createBrowser({ initialUrl } = {}) {
      const browserId = newId();
      const record = createBrowserRecord(browserId, initialUrl, Date.now());
      // Builds on the state handed to `set`, so browsers added earlier stay.
      set(({ browsersById }) => ({ browsersById: { ...browsersById, [browserId]: record } }));
      return browserId;
    },
    // When nothing changes the same state object comes back, and zustand then notifies no
    // subscriber.
    updateBrowser: (browserId, patch) => set((state) => applyBrowserPatch(state, browserId, patch)),
    removeBrowser: (browserId) => set((state) => removeBrowserFromIndex(state, browserId)),
  }));
  const kept = keepStore(store, {
    storage,
    key: "workspace-browser-store",
    version: 0,
    // Leaves the actions out, so that just the data is kept.
    select: ({ browsersById }): BrowserIndex => ({ browsersById }),
    parse: readStoredBrowsers,
    toStored: sanitizeBrowsersForPersist,
  });
  // Adds `kept` to the store object itself, so callers can await its `ready` or `flush`.
  return Object.assign(store, { kept });
}

let store: BrowserStore | undefined;

/** The instance that the app uses. It reads what is kept when it is first asked for. */
export function getBrowserStore(): BrowserStore {
  return (store ??= createBrowserStore(keyValueStore));
}

/** A new page, of which no tab knows yet. */
export function createWorkspaceBrowser(options?: { initialUrl?: string | undefined }) {
  const browserId = getBrowserStore().getState().createBrowser(options);
  return { browserId, url: getBrowserRecord(browserId)?.url ?? DEFAULT_BROWSER_URL };
}

export function getBrowserRecord(browserId: string): BrowserRecord | null {
  // Trims as the patch and removal functions do, so an id with spaces around it finds the same
  // record.
  return ownEntry(getBrowserStore().getState().browsersById, browserId.trim()) ?? null;
}
