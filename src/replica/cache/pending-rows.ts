import type { ReplicaRecord } from "./row-formats";
import type { ReplicaRowKind, ReplicaRowRef } from "./row-store";

/** A change of one row that is not written yet. Without a record the row goes. */
export interface PendingRow extends ReplicaRowRef {
  record?: ReplicaRecord;
}

/** What a read asks for: a host's rows of these kinds; with `ids`, only those. */
export interface RowQuery {
  serverId: string;
  kinds: ReplicaRowKind[];
  ids?: string[] | undefined;
}

export interface PendingBatch {
  rows: PendingRow[];
  /** Hosts of which the rows here are all that is left, but for timelines. */
  baselines: Set<string>;
}

const keyOf = ({ serverId, kind, id }: ReplicaRowRef) => `${serverId}\0${kind}\0${id}`;

function isAskedFor({ serverId, kinds, ids }: RowQuery, row: ReplicaRowRef): boolean {
  return row.serverId === serverId && kinds.includes(row.kind) && (!ids || ids.includes(row.id));
}

/** The changes that wait to be written. Of two changes of a row only the later one stays. */
export class PendingRows {
  #rows = new Map<string, PendingRow>();
  #baselines = new Set<string>();

  get isEmpty(): boolean {
    return this.#rows.size === 0 && this.#baselines.size === 0;
  }

  add(row: PendingRow): void {
    this.#rows.set(keyOf(row), row);
  }

  /** What is added of the host from now on is all that there is of it, but for its timelines. */
  startBaseline(serverId: string): void {
    this.#drop((row) => row.serverId === serverId && row.kind !== "timeline");
    this.#baselines.add(serverId);
  }

  /**
   * Drops the changes of a host whose stored rows were deleted, since they mean nothing without those rows. A baseline
   * is complete by itself: then the changes stay, and the answer is false.
   */
  dropLooseChanges(serverId: string): boolean {
    if (this.#baselines.has(serverId)) return false;
    this.#drop((row) => row.serverId === serverId && row.kind !== "timeline");
    return true;
  }

  dropHost(serverId: string): void {
    this.#drop((row) => row.serverId === serverId);
    this.#baselines.delete(serverId);
  }

  renameHost(from: string, to: string): void {
    const { rows, baselines } = this.take();
    const renamed = (serverId: string) => (serverId === from ? to : serverId);
    // Where both hosts have a change of one row, a record wins over a removal.
    for (const row of rows.toSorted((a, b) => Number(Boolean(a.record)) - Number(Boolean(b.record))))
      this.add({ ...row, serverId: renamed(row.serverId) });
    for (const serverId of baselines) this.#baselines.add(renamed(serverId));
  }

  concerns(query: RowQuery): boolean {
    if (this.#baselines.has(query.serverId) && query.kinds.some((kind) => kind !== "timeline")) return true;
    return [...this.#rows.values()].some((row) => isAskedFor(query, row));
  }

  take(): PendingBatch {
    const batch = { rows: [...this.#rows.values()], baselines: this.#baselines };
    this.#rows = new Map();
    this.#baselines = new Set();
    return batch;
  }

  /** Adds older changes of these hosts, such as could not be written. What is here already is newer and stays. */
  addOlder({ rows, baselines }: PendingBatch, serverIds: ReadonlySet<string>): void {
    const newer = this.#rows;
    this.#rows = new Map();
    for (const row of rows) {
      const isReplaced = this.#baselines.has(row.serverId) && row.kind !== "timeline";
      if (serverIds.has(row.serverId) && !isReplaced) this.add(row);
    }
    for (const row of newer.values()) this.add(row);
    for (const serverId of baselines) if (serverIds.has(serverId)) this.#baselines.add(serverId);
  }

  #drop(isDropped: (row: PendingRow) => boolean): void {
    for (const [key, row] of this.#rows) if (isDropped(row)) this.#rows.delete(key);
  }
}
