import { waitForFirstScreens } from "@/base/fetch-order";
import { createSerialQueue } from "@/base/serial-queue";
import type { AgentSnapshot } from "@/session/agent-snapshot";
import { buildCachedDirectory, type CachedDirectory } from "./cached-directory";
import { PendingRows, type PendingBatch, type PendingRow, type RowQuery } from "./pending-rows";
import { fitToBudget, toStoredSizes, type StoredSizes } from "./row-budget";
import {
  parseAgentRow,
  parseProjectRow,
  parseTimelineRow,
  parseWorkspaceRow,
  serializeRecord,
  type DirectoryRecord,
} from "./row-formats";
import {
  REPLICA_SINGLETON_ROW_ID,
  type ReplicaRow,
  type ReplicaRowChanges,
  type ReplicaRowKind,
  type ReplicaRowRef,
  type ReplicaRowStore,
} from "./row-store";
import type { DirectoryCheckpoint } from "./stored-directory";
import type { StoredTimeline } from "./stored-timeline";

const MAX_BYTES = 32 * 1024 * 1024;
const WRITE_DELAY_MS = 1000;
const LONGEST_DELAY_MS = 60_000;

export type DirectoryMutation =
  | { type: "delete"; kind: DirectoryRecord["kind"]; id: string }
  | ({ type: "upsert"; id: string } & DirectoryRecord);

const checkpointRow = (serverId: string, value: DirectoryCheckpoint): PendingRow => ({
  serverId,
  kind: "checkpoint",
  id: REPLICA_SINGLETON_ROW_ID,
  record: { kind: "checkpoint", value },
});

/**
 * The device's copy of what the hosts hold, so that it is on screen before they answer. It never fails its readers:
 * what cannot be read is not there, and the host tells it anew.
 */
export class ReplicaCache {
  readonly #rowStore: ReplicaRowStore;
  readonly #maxBytes: number;
  /** All work on the store goes through here. */
  readonly #inTurn = createSerialQueue();
  readonly #pending = new PendingRows();
  #serverIds: ReadonlySet<string> = new Set();
  /** Hosts of which something is missing. Their changes say nothing without the rest, until the rest is given too. */
  readonly #evicted = new Set<string>();
  #sizes: StoredSizes | undefined;
  #writeTimer: ReturnType<typeof setTimeout> | undefined;
  #failures = 0;

  constructor(rowStore: ReplicaRowStore, { maxBytes = MAX_BYTES } = {}) {
    this.#rowStore = rowStore;
    this.#maxBytes = maxBytes;
  }

  readAgent(serverId: string, agentId: string): Promise<AgentSnapshot | undefined> {
    return this.#readOne(serverId, "agent", agentId, parseAgentRow);
  }

  async readWorkspace(serverId: string, workspaceId: string) {
    const workspace = await this.#readOne(serverId, "workspace", workspaceId, parseWorkspaceRow);
    if (!workspace) return undefined;
    const project = await this.#readOne(serverId, "project", workspace.projectId, parseProjectRow);
    return { workspace, ...(project && { project }) };
  }

  async readTimeline(serverId: string, agentId: string): Promise<StoredTimeline | undefined> {
    const timeline = await this.#readOne(serverId, "timeline", agentId, parseTimelineRow);
    return timeline?.agentId === agentId ? timeline : undefined;
  }

  async readDirectory(serverId: string): Promise<CachedDirectory> {
    const rows = await this.#read({ serverId, kinds: ["agent", "workspace", "project", "checkpoint"] });
    const { directory, invalid } = buildCachedDirectory(rows);
    if (invalid.length) this.#forget(serverId, invalid, directory.checkpoint);
    return directory;
  }

  /** Takes what has changed of a host. The checkpoint says up to where that is all. */
  commitDirectoryMutations(serverId: string, mutations: DirectoryMutation[], checkpoint?: DirectoryCheckpoint): void {
    if (!this.#serverIds.has(serverId)) this.#evicted.add(serverId);
    if (this.#evicted.has(serverId)) return;
    for (const mutation of mutations) {
      const { kind, id } = mutation;
      this.#pending.add({ serverId, kind, id, ...(mutation.type === "upsert" && { record: mutation }) });
    }
    if (checkpoint) this.#pending.add(checkpointRow(serverId, checkpoint));
    this.#scheduleWrite();
  }

  /** Whether changes of the host are lost until everything is given anew. */
  needsDirectoryBaseline(serverId: string): boolean {
    return this.#evicted.has(serverId);
  }

  /** Takes everything of a host but its timelines. */
  replaceDirectoryBaseline(serverId: string, { agents, workspaces, projects, checkpoint }: CachedDirectory): void {
    if (!this.#serverIds.has(serverId)) return;
    const add = (id: string, record: DirectoryRecord) => this.#pending.add({ serverId, kind: record.kind, id, record });
    this.#evicted.delete(serverId);
    this.#pending.startBaseline(serverId);
    for (const [id, value] of agents) add(id, { kind: "agent", value });
    for (const [id, value] of workspaces) add(id, { kind: "workspace", value });
    for (const [id, value] of projects) add(id, { kind: "project", value });
    if (checkpoint) this.#pending.add(checkpointRow(serverId, checkpoint));
    this.#scheduleWrite();
  }

  commitTimeline(serverId: string, agentId: string, timeline: StoredTimeline): void {
    if (!this.#serverIds.has(serverId)) return;
    if (timeline.agentId !== agentId) throw new Error("Timeline cache key does not match payload");
    this.#pending.add({ serverId, kind: "timeline", id: agentId, record: { kind: "timeline", value: timeline } });
    this.#scheduleWrite();
  }

  /** Names the hosts that there are. What is kept of others goes. */
  setHosts(serverIds: string[]): void {
    const removed = [...this.#serverIds].filter((serverId) => !serverIds.includes(serverId));
    this.#serverIds = new Set(serverIds);
    for (const serverId of removed) {
      this.#pending.dropHost(serverId);
      this.#evicted.delete(serverId);
      this.#changeStore(async () => {
        await this.#rowStore.deleteHost(serverId);
        this.#sizes = undefined;
      });
    }
  }

  /** Moves what is kept of a host to its new id. */
  reconcileServerId(from: string, to: string): void {
    this.#pending.renameHost(from, to);
    this.#serverIds = new Set([...this.#serverIds].map((serverId) => (serverId === from ? to : serverId)));
    if (this.#evicted.delete(from)) this.#evicted.add(to);
    this.#changeStore(async () => {
      await this.#rowStore.renameHost(from, to);
      this.#sizes = undefined;
    });
  }

  /** Writes what is pending at once. */
  async flush(): Promise<void> {
    await this.#inTurn(() => this.#write());
  }

  async #readOne<Value>(
    serverId: string,
    kind: ReplicaRowKind,
    id: string,
    parse: (row: ReplicaRow) => Value,
  ): Promise<Value | undefined> {
    const [row] = await this.#read({ serverId, kinds: [kind], ids: [id] });
    if (!row) return undefined;
    try {
      return parse(row);
    } catch {
      if (kind === "timeline") this.#forget(serverId, [row]);
      else await this.readDirectory(serverId); // Removes the broken row, and has its list fetched anew.
      return undefined;
    }
  }

  #forget(serverId: string, invalid: ReplicaRow[], checkpoint?: DirectoryCheckpoint): void {
    const rows: PendingRow[] = invalid.map(({ kind, id }) => ({ serverId, kind, id }));
    if (checkpoint) rows.push(checkpointRow(serverId, checkpoint));
    this.#pending.addOlder({ rows, baselines: new Set() }, this.#serverIds);
    this.#scheduleWrite();
  }

  /** Sees every change that was committed before. */
  async #read(query: RowQuery): Promise<ReplicaRow[]> {
    let rows: ReplicaRow[] = [];
    // A change that comes meanwhile is worth a second look. A third could go on for as long as an agent is busy.
    for (let look = 1; look <= 2; look += 1) {
      if (!this.#serverIds.has(query.serverId)) return [];
      rows = await this.#inTurn(() => this.#readNow(query));
      if (!this.#pending.concerns(query)) break;
    }
    return this.#serverIds.has(query.serverId) ? rows : [];
  }

  async #readNow(query: RowQuery): Promise<ReplicaRow[]> {
    try {
      // Rather nothing than rows that miss what could not be written.
      if (this.#pending.concerns(query) && !(await this.#write())) return [];
      await this.#rowStore.open();
      return await this.#rowStore.read(query.serverId, query.kinds, query.ids);
    } catch {
      return [];
    }
  }

  #changeStore(change: () => Promise<void>): void {
    this.#inTurn(async () => {
      await this.#rowStore.open();
      await change();
    }).catch(() => {}); // Rows of a host that is not known go with the next start.
  }

  /** Waits a second for more to write, and ever longer while nothing can be written. */
  #scheduleWrite(): void {
    const delay = Math.min(WRITE_DELAY_MS * 2 ** this.#failures, LONGEST_DELAY_MS);
    this.#writeTimer ??= setTimeout(() => void waitForFirstScreens().then(() => this.flush()), delay);
  }

  #cancelWrite(): void {
    clearTimeout(this.#writeTimer);
    this.#writeTimer = undefined;
  }

  /** Says whether it worked. */
  async #write(): Promise<boolean> {
    this.#cancelWrite();
    if (this.#pending.isEmpty) return true;
    const batch = this.#pending.take();
    try {
      await this.#rowStore.open();
      this.#sizes ??= await this.#readSizes();
      const { changes, sizes } = fitToBudget(this.#sizes, serializeBatch(batch), this.#maxBytes);
      await this.#rowStore.apply(changes);
      this.#sizes = sizes;
      for (const serverId of changes.deletedHosts)
        if (this.#pending.dropLooseChanges(serverId)) this.#evicted.add(serverId);
      this.#failures = 0;
      return true;
    } catch (error) {
      if (this.#failures === 0) console.warn("[ReplicaCache] Nothing can be kept on this device for now", error);
      this.#pending.addOlder(batch, this.#serverIds);
      this.#failures += 1;
      this.#cancelWrite();
      if (!this.#pending.isEmpty) this.#scheduleWrite();
      return false;
    }
  }

  async #readSizes(): Promise<StoredSizes> {
    const rows = await this.#rowStore.readSizes();
    const isKnown = ({ serverId }: ReplicaRowRef) => this.#serverIds.has(serverId);
    const unknown = new Set(rows.filter((row) => !isKnown(row)).map(({ serverId }) => serverId));
    for (const serverId of unknown) await this.#rowStore.deleteHost(serverId);
    return toStoredSizes(rows.filter(({ serverId }) => !unknown.has(serverId)));
  }
}

function serializeBatch({ rows, baselines }: PendingBatch): ReplicaRowChanges {
  const changes: ReplicaRowChanges = { deletedHosts: [], baselines: [...baselines], deletes: [], upserts: [] };
  for (const { record, ...row } of rows) {
    if (!record) changes.deletes.push(row);
    else {
      try {
        changes.upserts.push({ ...row, payload: serializeRecord(record) });
      } catch (error) {
        console.error(`[ReplicaCache] The ${row.kind} ${row.id} cannot be kept`, error);
      }
    }
  }
  return changes;
}
