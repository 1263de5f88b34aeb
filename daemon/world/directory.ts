import { Listeners } from "../../src/base/listeners.ts";
import { newId } from "../../src/base/random.ts";
import type { DirectorySyncCursor, DirectorySyncResult } from "../../src/protocol/directory-pages.ts";

export interface DirectoryChange<Entry> {
  id: string;
  /** By which it was known until now, if it got another one. */
  previousId?: string;
  /** Nothing when it was removed. */
  entry: Entry | undefined;
  /** Nothing when it is new. */
  previous: Entry | undefined;
  seq: number;
}

/** Removals are remembered for clients that were away. One that missed more than these gets everything anew. */
const rememberedRemovals = 1000;

/**
 * A list that clients keep a copy of. Its changes are numbered, so that a client that knows the list up to some point
 * gets only what came after.
 */
export class Directory<Entry> {
  /** The numbers hold for this run of the daemon only. */
  readonly generation = newId();
  readonly #entries = new Map<string, { entry: Entry; seq: number }>();
  readonly #removed = new Map<string, number>();
  readonly #listeners = new Listeners<DirectoryChange<Entry>>();
  #headSeq = 0;
  #forgottenSeq = 0;

  get(id: string): Entry | undefined {
    return this.#entries.get(id)?.entry;
  }

  get entries(): Entry[] {
    return [...this.#entries.values()].map(({ entry }) => entry);
  }

  set(id: string, entry: Entry): void {
    const previous = this.get(id);
    const seq = ++this.#headSeq;
    this.#removed.delete(id);
    this.#entries.set(id, { entry, seq });
    this.#listeners.call({ id, entry, previous, seq });
  }

  /** Changes the entry and its id in one go, so that nobody takes it for gone. */
  rename(previousId: string, id: string, entry: Entry): void {
    const previous = this.get(previousId);
    const seq = ++this.#headSeq;
    this.#remove(previousId, seq);
    this.#removed.delete(id);
    this.#entries.set(id, { entry, seq });
    this.#listeners.call({ id, previousId, entry, previous, seq });
  }

  delete(id: string): void {
    const previous = this.get(id);
    if (previous === undefined) return;
    const seq = ++this.#headSeq;
    this.#remove(id, seq);
    this.#listeners.call({ id, entry: undefined, previous, seq });
  }

  #remove(id: string, seq: number): void {
    this.#entries.delete(id);
    this.#removed.set(id, seq);
    const [oldest] = this.#removed;
    if (!oldest || this.#removed.size <= rememberedRemovals) return;
    this.#removed.delete(oldest[0]);
    this.#forgottenSeq = oldest[1];
  }

  /** Gives back what ends it. */
  subscribe(listener: (change: DirectoryChange<Entry>) => void): () => void {
    return this.#listeners.add(listener);
  }

  /**
   * What a client needs to be in step: the changes since its cursor, or everything. For a client that sees only some of
   * the entries, one that it may no longer see counts as removed.
   */
  sync(
    { generation, afterSeq }: DirectorySyncCursor = {},
    isSeen: (entry: Entry) => boolean = () => true,
  ): { entries: Entry[]; sync: DirectorySyncResult } {
    const sync = { generation: this.generation, headSeq: this.#headSeq, removals: [] };
    const reason = this.#findReasonForAll(generation, afterSeq);
    if (reason || afterSeq === undefined) {
      return { entries: this.entries.filter(isSeen), sync: { ...sync, mode: "snapshot", reason } };
    }
    const entries: Entry[] = [];
    const removals = [...this.#removed].map(([id, seq]) => ({ id, seq })).filter(({ seq }) => seq > afterSeq);
    for (const [id, { entry, seq }] of this.#entries) {
      if (seq <= afterSeq) continue;
      if (isSeen(entry)) entries.push(entry);
      else removals.push({ id, seq });
    }
    return { entries, sync: { ...sync, mode: "changes", removals } };
  }

  #findReasonForAll(generation: string | undefined, afterSeq: number | undefined): DirectorySyncResult["reason"] {
    if (generation === undefined || afterSeq === undefined) return "no_cursor";
    if (generation !== this.generation || afterSeq > this.#headSeq) return "generation_changed";
    return afterSeq < this.#forgottenSeq ? "cursor_expired" : undefined;
  }
}
