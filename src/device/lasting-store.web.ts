import { createStore, delMany, entries, get, setMany } from "idb-keyval";
import { createLastingStore, type SecondCopy, type Write } from "@/base/lasting-store";
import { keyValueStore } from "./key-value-store";

/** Stands for the latest write of all, whatever its key. */
const LATEST = "";

function openSecondCopy(): SecondCopy {
  const writes = createStore("ruvak-latest-writes", "writes");
  return {
    keep: (key, write) =>
      setMany(
        [
          [key, write],
          [LATEST, { text: null, at: write.at }],
        ],
        writes,
      ),
    readLatest: async () => (await get<Write>(LATEST, writes))?.at ?? 0,
    readAll: async () => (await entries<string, Write>(writes)).filter(([key]) => key !== LATEST),
    forget: (keys) => delMany([...keys], writes),
  };
}

/**
 * For what people type: the same entries as in the `keyValueStore`, also after the whole browser was killed. Browsers
 * bring that one to the disk minutes late, and their database at once.
 */
export const lastingStore = globalThis.indexedDB ? createLastingStore(keyValueStore, openSecondCopy()) : keyValueStore;
