import type { StoreApi } from "zustand/vanilla";
import { isRecord } from "./is-record.ts";
import type { KeyValueStore } from "./key-value-store.ts";
import { createSerialQueue } from "./serial-queue.ts";

export interface KeepOptions<State, Kept extends Partial<State>> {
  storage: KeyValueStore;
  /** Under which the record lies. */
  key: string;
  /** Of the record's form. */
  version: number;
  /** Which part of the state is kept. */
  select: (state: State) => Kept;
  /**
   * Makes that part of what is stored, whatever that is: records come from older versions and other programs. A strange
   * member costs itself only, so give each field of a schema its own `.catch`.
   */
  parse: (stored: unknown, version: number) => Partial<Kept>;
}

export interface KeptStore {
  /** Resolves once the record has been read. Never rejects. */
  ready: Promise<void>;
  isReady: () => boolean;
  /** Resolves once all changes are written. */
  flush: () => Promise<void>;
}

/**
 * Keeps part of a store on the device. Nothing is written before the record has been read, so that a choice made in the
 * first moment joins what was kept and does not replace it: field by field, and in a record entry by entry.
 */
export function keepStore<State, Kept extends Partial<State>>(
  store: StoreApi<State>,
  { storage, key, version, select, parse }: KeepOptions<State, Kept>,
): KeptStore {
  const initial = select(store.getState());
  const fields = Object.keys(initial) as (keyof Kept)[];
  const inTurn = createSerialQueue();
  let known = initial;
  let isReady = false;
  let isScheduled = false;

  async function read(): Promise<void> {
    const text = await storage.getItem(key);
    const stored = parseRecord(text);
    const parsed: Partial<Kept> = stored ? parse(stored.state, stored.version) : {};
    const now = select(store.getState());
    const restored: Partial<State> = {};
    for (const field of fields) {
      if (field in parsed) Object.assign(restored, { [field]: joinChoices(initial[field], now[field], parsed[field]) });
    }
    store.setState(restored);
    // What was chosen meanwhile is not in the record yet.
    known = { ...select(store.getState()), ...parsed };
    store.subscribe(changed);
    changed(store.getState());
  }

  function changed(state: State): void {
    const next = select(state);
    if (fields.every((field) => next[field] === known[field])) return;
    known = next;
    if (isScheduled) return;
    isScheduled = true;
    inTurn(() => {
      isScheduled = false;
      return storage.setItem(key, JSON.stringify({ state: known, version }));
    }).catch(reportFailure);
  }

  function reportFailure(error: unknown): void {
    console.warn(`[Storage] ${key} is not kept on this device for now`, error);
  }

  const ready = read()
    // Without knowing the record nothing may be written over it.
    .catch(reportFailure)
    .then(() => void (isReady = true));
  return { ready, isReady: () => isReady, flush: () => ready.then(() => inTurn(async () => {})) };
}

/** What was chosen since the start, over what is stored. */
function joinChoices(initial: unknown, now: unknown, stored: unknown): unknown {
  if (now === initial) return stored;
  if (!isRecord(initial) || !isRecord(now) || !isRecord(stored)) return now;
  return { ...stored, ...Object.fromEntries(Object.entries(now).filter(([key, value]) => value !== initial[key])) };
}

function parseRecord(text: string | null): { state: unknown; version: number } | undefined {
  if (text === null) return undefined;
  let record: unknown;
  try {
    record = JSON.parse(text);
  } catch {
    return undefined; // There is nothing in it to lose.
  }
  if (!isRecord(record)) return undefined;
  return { state: record.state, version: typeof record.version === "number" ? record.version : 0 };
}
