import { utf8ByteLength } from "@/base/utf8-byte-length";
import type { ReplicaRowChanges, ReplicaRowRef } from "./row-store";

/** The bytes of every row, by host, the host that was written longest ago first. */
export type StoredSizes = Map<string, Map<string, number>>;

export const rowKey = ({ kind, id }: Omit<ReplicaRowRef, "serverId">) => `${kind}\0${id}`;
const isTimelineKey = (key: string) => key.startsWith("timeline\0");

function sizeOf(rows: Map<string, number>): number {
  let size = 0;
  for (const bytes of rows.values()) size += bytes;
  return size;
}

/**
 * Makes room by deleting whole hosts, those written longest ago first and those of the changes last. Gives what is left
 * of the changes, and what is stored once they are written.
 */
export function fitToBudget(stored: StoredSizes, changes: ReplicaRowChanges, maxBytes: number) {
  const touched: StoredSizes = new Map();
  const rowsOf = (serverId: string) => {
    const rows = touched.get(serverId) ?? new Map(stored.get(serverId));
    touched.set(serverId, rows);
    return rows;
  };
  for (const serverId of changes.baselines) {
    const rows = rowsOf(serverId);
    for (const key of rows.keys()) if (!isTimelineKey(key)) rows.delete(key);
  }
  for (const row of changes.deletes) rowsOf(row.serverId).delete(rowKey(row));
  for (const row of changes.upserts) rowsOf(row.serverId).set(rowKey(row), utf8ByteLength(row.payload));

  const sizes: StoredSizes = new Map([...[...stored].filter(([serverId]) => !touched.has(serverId)), ...touched]);
  let total = 0;
  for (const rows of sizes.values()) total += sizeOf(rows);
  const deletedHosts: string[] = [];
  for (const [serverId, rows] of sizes) {
    if (total <= maxBytes) break;
    total -= sizeOf(rows);
    sizes.delete(serverId);
    deletedHosts.push(serverId);
  }

  const stays = ({ serverId }: ReplicaRowRef) => !deletedHosts.includes(serverId);
  const fitted: ReplicaRowChanges = {
    deletedHosts,
    baselines: changes.baselines.filter((serverId) => !deletedHosts.includes(serverId)),
    deletes: changes.deletes.filter(stays),
    upserts: changes.upserts.filter(stays),
  };
  return { changes: fitted, sizes };
}
