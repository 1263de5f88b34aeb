import { dequal } from "dequal";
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
   * Reads the kept part out of a stored record, which may come from an older version or another program. Give each
   * field of a schema its own `.catch`, so that a malformed field costs only itself.
   */
  parse: (stored: unknown, version: number) => Partial<Kept>;
  /** The form in which that part lies on the device, where it is another one. */
  toStored?: (kept: Kept) => unknown;
}

export interface KeptStore {
  /** Resolves once the record has been read. Never rejects. */
  ready: Promise<void>;
  isReady: () => boolean;
  /** Resolves once all changes are written. */
  flush: () => Promise<void>;
  /** Takes over what another tab has written, beside what has changed here. Never rejects. */
  takeOver: () => Promise<void>;
}

/** Tabs that write closer together than this may not have read each other's record. No person is that quick. */
const SAME_MOMENT_MS = 250;

/**
 * Keeps part of a store on the device. Nothing is written before the record has been read, and each writing joins what
 * this store has changed to what lies there by then: a choice made in the first moment, or in another tab, is no one's
 * loss. Fields are joined one by one, and records in them entry by entry.
 */
export function keepStore<State, Kept extends Partial<State>>(
  store: StoreApi<State>,
  { storage, key, version, select, parse, toStored = (kept) => kept }: KeepOptions<State, Kept>,
): KeptStore {
  const initial = select(store.getState());
  const fields = Object.keys(initial) as (keyof Kept)[];
  const inTurn = createSerialQueue();
  let known = initial;
  /** What this store held when it was read or written last. */
  let written = initial;
  let isReady = false;
  let isScheduled = false;

  /** The record that this store wrote last. While it lies there, it need not be parsed again. */
  let last: { text: string; state: Partial<Kept> } | undefined;

  /** The latest changes of this store: when the first was written, and what the record held before. */
  let justWritten: { at: number; over: Kept } | undefined;
  /** Another tab has written over some of that without having read it. */
  let isOverwritten = false;

  async function readRecord(): Promise<Partial<Kept>> {
    const text = await storage.getItem(key);
    if (last && text === last.text) return last.state;
    const record = parseRecord(text);
    const stored: Partial<Kept> = record ? parse(record.state, record.version) : {};
    if (!justWritten || Date.now() - justWritten.at > SAME_MOMENT_MS) return stored;
    for (const field of fields) {
      if (!(field in stored)) continue;
      const redone = redoUnseen(justWritten.over[field], written[field], stored[field]) as Kept[keyof Kept];
      isOverwritten ||= redone !== stored[field];
      stored[field] = redone;
    }
    return stored;
  }

  async function read(): Promise<void> {
    const stored = await readRecord();
    const now = select(store.getState());
    const restored: Partial<State> = {};
    for (const field of fields) {
      if (field in stored) Object.assign(restored, { [field]: joinChanges(initial[field], now[field], stored[field]) });
    }
    store.setState(restored);
    // What was chosen meanwhile is not in the record yet.
    known = { ...initial, ...stored };
    written = known;
    store.subscribe(changed);
    changed(store.getState());
  }

  async function write(): Promise<void> {
    const stored = await readRecord();
    isScheduled = false;
    const next = known;
    const state = { ...next };
    for (const field of fields) {
      if (field in stored) state[field] = joinChanges(written[field], next[field], stored[field]) as Kept[keyof Kept];
    }
    const text = JSON.stringify({ state: toStored(state), version });
    await storage.setItem(key, text);
    if (!justWritten || Date.now() - justWritten.at > SAME_MOMENT_MS) justWritten = { at: Date.now(), over: written };
    last = { text, state };
    written = next;
    isOverwritten = false;
  }

  async function takeOver(): Promise<void> {
    const stored = await readRecord();
    const now = select(store.getState());
    const joined = { ...now };
    const theirs = { ...written };
    for (const field of fields) {
      if (!(field in stored)) continue;
      theirs[field] = keepIdentity(now[field], stored[field]) as Kept[keyof Kept];
      joined[field] = keepIdentity(
        now[field],
        joinChanges(written[field], now[field], theirs[field]),
      ) as Kept[keyof Kept];
    }
    written = theirs;
    // What was changed here is still to be written, and nothing else.
    known = joined;
    if (fields.some((field) => joined[field] !== now[field])) store.setState(joined);
    if (isOverwritten) schedule();
  }

  function changed(state: State): void {
    const next = select(state);
    if (fields.every((field) => next[field] === known[field])) return;
    known = next;
    schedule();
  }

  function schedule(): void {
    if (isScheduled) return;
    isScheduled = true;
    inTurn(write).catch((error: unknown) => {
      isScheduled = false;
      reportFailure(error);
    });
  }

  function reportFailure(error: unknown): void {
    console.warn(`[Storage] ${key} is not kept on this device for now`, error);
  }

  const ready = read()
    // Without knowing the record nothing may be written over it.
    .catch(reportFailure)
    .then(() => void (isReady = true));
  return {
    ready,
    isReady: () => isReady,
    flush: () => ready.then(() => inTurn(async () => {})),
    takeOver: () => ready.then(() => inTurn(takeOver)).catch(reportFailure),
  };
}

/** The next value with the previous objects for all that is as it was. */
function keepIdentity(previous: unknown, next: unknown): unknown {
  if (dequal(previous, next)) return previous;
  if (!isRecord(previous) || !isRecord(next)) return next;
  const keep = ([key, value]: [string, unknown]) => [key, dequal(previous[key], value) ? previous[key] : value];
  return Object.fromEntries(Object.entries(next).map(keep));
}

/**
 * What is stored, with those changes from `before` to `now` put back that another tab has written over without having
 * read them.
 */
function redoUnseen(before: unknown, now: unknown, stored: unknown): unknown {
  if (now === before) return stored;
  if (!isRecord(before) || !isRecord(now) || !isRecord(stored))
    return dequal(stored, before) && !dequal(now, before) ? now : stored;
  const redone = { ...stored };
  const unseen = [...new Set([...Object.keys(before), ...Object.keys(now)])].filter(
    (key) => now[key] !== before[key] && !dequal(now[key], before[key]) && dequal(stored[key], before[key]),
  );
  if (unseen.length === 0) return stored;
  for (const key of unseen) {
    if (key in now) redone[key] = now[key];
    else delete redone[key];
  }
  return redone;
}

/** What has changed from `before` to `now`, over what is stored. */
function joinChanges(before: unknown, now: unknown, stored: unknown): unknown {
  if (now === before) return stored;
  if (!isRecord(before) || !isRecord(now) || !isRecord(stored)) return now;
  const isKept = ([key]: [string, unknown]) => key in now || !(key in before);
  const isChanged = ([key, value]: [string, unknown]) => value !== before[key];
  return Object.fromEntries([...Object.entries(stored).filter(isKept), ...Object.entries(now).filter(isChanged)]);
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
