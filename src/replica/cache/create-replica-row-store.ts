import { keyValueStore } from "@/device/key-value-store";
import { openDatabase } from "@/device/open-database";
import { isLineSlow } from "@/device/slow-line";
import { openWhenFilled } from "./open-when-filled";
import { createSqliteReplicaRowStore, REPLICA_ROW_STORE_SCHEMA_VERSION, type ReplicaRowStore } from "./row-store";

/** On this device. The app has one. */
export function createReplicaRowStore(): ReplicaRowStore {
  // Older versions kept everything in this entry. It only takes room.
  keyValueStore.removeItem("@ruvak:replica-cache").catch(() => {});
  const database = openDatabase("ruvak-replica-row-store.db");
  const rowStore = openWhenFilled(
    createSqliteReplicaRowStore(database, REPLICA_ROW_STORE_SCHEMA_VERSION),
    keyValueStore,
    isLineSlow(),
  );
  // The first host waits for it. A failure counts when something is read.
  rowStore.open().catch(() => {});
  return rowStore;
}
