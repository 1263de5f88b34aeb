import { Listeners } from "../../src/base/listeners.ts";
import { newId } from "../../src/base/random.ts";
import type { DirectorySyncCursor, DirectorySyncResult } from "../../src/protocol/directory-pages.ts";

export interface DirectoryChange<Entry> {
  id: string;
  /** Nothing when it was removed. */
  entry: Entry | undefined;
  seq: number;
}

/**
 * A list that clients keep a copy of. Its changes are numbered, so that a client that knows the list up to some point
 * gets only what came after.
 */
export class Directory<Entry> {
  /** The numbers hold for this run of the daemon only. */
  readonly generation = newId();
  readonly #changes = new Map<string, DirectoryChange<Entry>>();
  readonly #listeners = new Listeners<DirectoryChange<Entry>>();
  #headSeq = 0;

  get(id: string): Entry | undefined {
    return this.#changes.get(id)?.entry;
  }

  get entries(): Entry[] {
    return this.#entriesAfter(0);
  }

  set(id: string, entry: Entry): void {
    this.#change(id, entry);
  }

  delete(id: string): void {
    if (this.get(id) !== undefined) this.#change(id, undefined);
  }

  /** Gives back what ends it. */
  subscribe(listener: (change: DirectoryChange<Entry>) => void): () => void {
    return this.#listeners.add(listener);
  }

  /** What a client needs to be in step: the changes since its cursor, or everything. */
  sync(cursor?: DirectorySyncCursor): { entries: Entry[]; sync: DirectorySyncResult } {
    const { generation } = this;
    const afterSeq = cursor?.afterSeq;
    const known = cursor?.generation === generation && afterSeq !== undefined && afterSeq <= this.#headSeq;
    const sync = { generation, headSeq: this.#headSeq };
    if (!known) {
      const reason = cursor?.generation ? "generation_changed" : "no_cursor";
      return { entries: this.entries, sync: { ...sync, mode: "snapshot", reason, removals: [] } };
    }
    const removals = [...this.#changes.values()].filter(({ entry, seq }) => entry === undefined && seq > afterSeq);
    return {
      entries: this.#entriesAfter(afterSeq),
      sync: { ...sync, mode: "changes", removals: removals.map(({ id, seq }) => ({ id, seq })) },
    };
  }

  #entriesAfter(afterSeq: number): Entry[] {
    return [...this.#changes.values()].flatMap(({ entry, seq }) =>
      entry !== undefined && seq > afterSeq ? [entry] : [],
    );
  }

  #change(id: string, entry: Entry | undefined): void {
    const change = { id, entry, seq: ++this.#headSeq };
    this.#changes.set(id, change);
    this.#listeners.call(change);
  }
}
