import type { Database, Statement } from "@/device/database";

export const REPLICA_ROW_STORE_SCHEMA_VERSION = 1;
/** The id of a host's one checkpoint row. */
export const REPLICA_SINGLETON_ROW_ID = "singleton";

export type ReplicaRowKind = "agent" | "workspace" | "project" | "timeline" | "checkpoint";

export interface ReplicaRowRef {
  serverId: string;
  kind: ReplicaRowKind;
  id: string;
}

export interface ReplicaRow extends ReplicaRowRef {
  /** JSON text, which the store neither reads nor checks. */
  payload: string;
}

export interface ReplicaRowSize extends ReplicaRowRef {
  /** Of the payload in UTF-8. */
  bytes: number;
}

export interface ReplicaRowChanges {
  upserts: ReplicaRow[];
  deletes: ReplicaRowRef[];
  /** First all rows of `deletedHosts` go, and of the hosts in `baselines` all but the timelines. */
  deletedHosts: string[];
  baselines: string[];
}

export interface ReplicaRowStore {
  /** Everything else fails until this has completed. After a failure it can be called again. */
  open: () => Promise<void>;
  /** A host's rows of these kinds, by kind and id; with `ids`, only those. */
  read: (serverId: string, kinds: ReplicaRowKind[], ids?: string[]) => Promise<ReplicaRow[]>;
  /** What there is of all hosts. What was written longest ago comes first. */
  readSizes: () => Promise<ReplicaRowSize[]>;
  /** Deletions first, then upserts, all or nothing. */
  apply: (changes: ReplicaRowChanges) => Promise<void>;
  deleteHost: (serverId: string) => Promise<void>;
  /** Where both hosts have a row, the moved one stays. */
  renameHost: (from: string, to: string) => Promise<void>;
  clear: () => Promise<void>;
}

const createRows = `CREATE TABLE IF NOT EXISTS rows (
  server_id TEXT NOT NULL,
  kind TEXT NOT NULL CHECK (kind IN ('agent', 'workspace', 'project', 'timeline', 'checkpoint')),
  id TEXT NOT NULL,
  payload TEXT NOT NULL,
  PRIMARY KEY (server_id, kind, id)
)`;

// One statement for any number of rows: on the web each statement is several messages to the database's worker.
const deleteRows = `DELETE FROM rows WHERE (server_id, kind, id) IN (
  SELECT value ->> 'serverId', value ->> 'kind', value ->> 'id' FROM json_each(?)
)`;
// A row that is replaced gets a new number, the highest: that is how the store knows what was written last.
const upsertRows = `INSERT OR REPLACE INTO rows
  SELECT value ->> 'serverId', value ->> 'kind', value ->> 'id', value ->> 'payload' FROM json_each(?)`;

const deleteHost = "DELETE FROM rows WHERE server_id = ?";

const placeholders = (values: unknown[]) => values.map(() => "?").join(", ");

const notOpened: Database = () => Promise.reject(new Error("Replica row store has not been opened"));

export function createSqliteReplicaRowStore(database: Database, schemaVersion: number): ReplicaRowStore {
  let opening: Promise<void> | undefined;
  let run = notOpened;

  const prepare = async () => {
    await database(["CREATE TABLE IF NOT EXISTS meta (key TEXT PRIMARY KEY NOT NULL, value TEXT NOT NULL)"]);
    const [version] = await database<{ value: string }>(["SELECT value FROM meta WHERE key = 'schema_version'"]);
    if (version?.value === String(schemaVersion)) await database([createRows]);
    else {
      await database(
        ["DROP TABLE IF EXISTS rows"],
        [createRows],
        ["DELETE FROM meta"],
        ["INSERT INTO meta (key, value) VALUES ('schema_version', ?)", String(schemaVersion)],
      );
    }
    run = database;
  };

  return {
    open: () =>
      (opening ??= prepare().catch((error) => {
        opening = undefined;
        throw error;
      })),

    read: async (serverId, kinds, ids) => {
      if (!kinds.length || ids?.length === 0) return [];
      return run<ReplicaRow>([
        `SELECT server_id AS serverId, kind, id, payload FROM rows
          WHERE server_id = ? AND kind IN (${placeholders(kinds)}) ${ids ? `AND id IN (${placeholders(ids)})` : ""}
          ORDER BY kind, id`,
        serverId,
        ...kinds,
        ...(ids ?? []),
      ]);
    },

    readSizes: () =>
      run<ReplicaRowSize>([
        "SELECT server_id AS serverId, kind, id, octet_length(payload) AS bytes FROM rows ORDER BY rowid",
      ]),

    apply: async ({ deletedHosts, baselines, deletes, upserts }) => {
      const statements: Statement[] = [
        ...deletedHosts.map((serverId): Statement => [deleteHost, serverId]),
        ...baselines.map((serverId): Statement => [`${deleteHost} AND kind <> 'timeline'`, serverId]),
      ];
      if (deletes.length) statements.push([deleteRows, JSON.stringify(deletes)]);
      if (upserts.length) statements.push([upsertRows, JSON.stringify(upserts)]);
      await run(...statements);
    },

    deleteHost: async (serverId) => {
      await run([deleteHost, serverId]);
    },

    renameHost: async (from, to) => {
      if (from === to) return;
      await run(
        [
          `INSERT OR REPLACE INTO rows SELECT ?, kind, id, payload FROM rows WHERE server_id = ? ORDER BY rowid`,
          to,
          from,
        ],
        [deleteHost, from],
      );
    },

    clear: async () => {
      await run(["DELETE FROM rows"]);
    },
  };
}
