import { keyValueStore } from "@/device/key-value-store";
import { openDatabase } from "@/device/open-database";
import { ReplicaCache } from "./replica-cache";
import { createSqliteReplicaRowStore, REPLICA_ROW_STORE_SCHEMA_VERSION } from "./row-store";

/** The app has one. */
export function createReplicaCache(): ReplicaCache {
  // Older versions kept everything in this entry. It only takes room.
  keyValueStore.removeItem("@ruvak:replica-cache").catch(() => {});
  const database = openDatabase("ruvak-replica-row-store.db");
  return new ReplicaCache(createSqliteReplicaRowStore(database, REPLICA_ROW_STORE_SCHEMA_VERSION));
}
