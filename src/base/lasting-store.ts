import type { BulkKeyValueStore } from "./key-value-store.ts";

export interface Write {
  /** Null for an entry that was removed. */
  text: string | null;
  /** In ms since the epoch, and later than that of the write before. */
  at: number;
}

/** Another place on the device, which has on the disk what it was given, and in that order. */
export interface SecondCopy {
  /** Only the latest write of each key is kept. */
  keep: (key: string, write: Write) => Promise<void>;
  /** When the latest of all was made; 0 where there is none. */
  readLatest: () => Promise<number>;
  readAll: () => Promise<readonly (readonly [key: string, write: Write])[]>;
  forget: (keys: readonly string[]) => Promise<void>;
}

/** Under which the store says how far it has come. It stands there after what it tells of. */
export const PROGRESS_KEY = "@ruvak:latest-write";
/** By then even a busy browser has written everything. */
const OUTDATED_MS = 24 * 60 * 60 * 1000;
/** In milliseconds. Some browsers never answer when they are asked for their database right after their start. */
const PATIENCE_MS = 1000;
/** In milliseconds after the start, when nobody waits for anything. */
const TIDYING_DELAY_MS = 30_000;

const isOutdated = ({ at }: Write) => Date.now() - at > OUTDATED_MS;
const reportFailure = (error: unknown) => console.warn("[Storage] The latest writes have no second copy", error);

/**
 * A store whose own way to the disk may take minutes, so that it forgets its latest writes when the whole browser is
 * killed. They are kept in a second place too, and come from there at the next start.
 */
export function createLastingStore(store: BulkKeyValueStore, copy: SecondCopy): BulkKeyValueStore {
  let last = 0;
  let recovery: Promise<void> | undefined;
  /** What is written before the recovery is over is newer than what comes back. */
  const writtenSince = new Set<string>();

  const readProgress = async () => Number(await store.getItem(PROGRESS_KEY)) || 0;

  async function recover(): Promise<void> {
    const latest = await copy.readLatest();
    const known = await readProgress();
    last = Math.max(latest, known);
    if (latest <= known) return;
    const writes = await copy.readAll();
    // Another tab may be writing at this moment.
    const progress = await readProgress();
    for (const [key, { text, at }] of writes) {
      if (at <= progress || writtenSince.has(key)) continue;
      await (text === null ? store.removeItem(key) : store.setItem(key, text));
    }
    await store.setItem(PROGRESS_KEY, String(last));
  }

  async function tidy(): Promise<void> {
    const writes = await copy.readAll();
    await copy.forget(writes.flatMap(([key, write]) => (isOutdated(write) ? key : [])));
  }

  function whenRecovered(): Promise<void> {
    if (recovery) return recovery;
    const patience = new Promise<void>((resolve) => void setTimeout(resolve, PATIENCE_MS));
    setTimeout(() => void tidy().catch(() => {}), TIDYING_DELAY_MS); // It has been reported.
    return (recovery = Promise.race([recover().catch(reportFailure), patience]));
  }

  /** A page has written when this returns, so that it can be the last thing that it does. */
  async function put(key: string, text: string | null): Promise<void> {
    writtenSince.add(key);
    await (text === null ? store.removeItem(key) : store.setItem(key, text));
    // Before the recovery is over it would seem that nothing is missing.
    void whenRecovered().then(() => {
      last = Math.max(last + 1, Date.now());
      // The store itself has the entry: for whoever waits that is enough.
      copy.keep(key, { text, at: last }).catch(() => {});
      store.setItem(PROGRESS_KEY, String(last)).catch(() => {});
    });
  }

  return {
    async getItem(key) {
      await whenRecovered();
      return store.getItem(key);
    },
    setItem: put,
    removeItem: (key) => put(key, null),
    async getAllKeys() {
      await whenRecovered();
      return store.getAllKeys();
    },
    async multiGet(keys) {
      await whenRecovered();
      return store.multiGet(keys);
    },
    async multiRemove(keys) {
      await Promise.all(keys.map((key) => put(key, null)));
    },
  };
}
