import { utf8ByteLength } from "@/base/utf8-byte-length";
import type { ReplicaRowChanges, ReplicaRowRef, ReplicaRowSize } from "./row-store";

/** The sizes of all rows, by row. What was written longest ago comes first. */
export type StoredSizes = Map<string, ReplicaRowSize>;

const keyOf = ({ serverId, kind, id }: ReplicaRowRef) => `${serverId}\0${kind}\0${id}`;

export const toStoredSizes = (rows: ReplicaRowSize[]): StoredSizes => new Map(rows.map((row) => [keyOf(row), row]));

function applyToSizes(stored: StoredSizes, { baselines, deletes, upserts }: ReplicaRowChanges): StoredSizes {
  const sizes = new Map(stored);
  if (baselines.length > 0)
    for (const [key, { serverId, kind }] of stored)
      if (kind !== "timeline" && baselines.includes(serverId)) sizes.delete(key);
  for (const row of deletes) sizes.delete(keyOf(row));
  for (const { serverId, kind, id, payload } of upserts) {
    const key = keyOf({ serverId, kind, id });
    sizes.delete(key);
    sizes.set(key, { serverId, kind, id, bytes: utf8ByteLength(payload) });
  }
  return sizes;
}

/** The hosts in the order in which they were last written to. These changes count as the latest. */
function orderHosts(sizes: StoredSizes, { deletes, upserts }: ReplicaRowChanges): Set<string> {
  const hosts = new Set<string>();
  for (const { serverId } of [...sizes.values(), ...deletes, ...upserts]) {
    hosts.delete(serverId);
    hosts.add(serverId);
  }
  return hosts;
}

/**
 * Makes room. Timelines go first, since they take up the most: the ones that were written longest ago, and opening a
 * timeline writes it anew. No more of them go than have to, since the timelines of a host that is away can be read only
 * here. Whole hosts go last. Gives what is left of the changes, and what is stored once they are written.
 */
export function fitToBudget(stored: StoredSizes, changes: ReplicaRowChanges, maxBytes: number) {
  const sizes = applyToSizes(stored, changes);
  let total = 0;
  for (const { bytes } of sizes.values()) total += bytes;
  if (total <= maxBytes) return { changes, sizes };

  const drop = (key: string, { bytes }: ReplicaRowSize) => {
    total -= bytes;
    sizes.delete(key);
  };
  const timelines: ReplicaRowRef[] = [];
  for (const [key, row] of sizes) {
    if (total <= maxBytes) break;
    if (row.kind !== "timeline") continue;
    drop(key, row);
    timelines.push(row);
  }
  const deletedHosts: string[] = [];
  for (const serverId of orderHosts(sizes, changes)) {
    if (total <= maxBytes) break;
    for (const [key, row] of sizes) if (row.serverId === serverId) drop(key, row);
    deletedHosts.push(serverId);
  }

  const stays = ({ serverId }: ReplicaRowRef) => !deletedHosts.includes(serverId);
  const fitted: ReplicaRowChanges = {
    deletedHosts,
    baselines: changes.baselines.filter((serverId) => !deletedHosts.includes(serverId)),
    deletes: [...changes.deletes, ...timelines].filter(stays),
    upserts: changes.upserts.filter((row) => sizes.has(keyOf(row))),
  };
  return { changes: fitted, sizes };
}
