import { openDatabaseAsync } from "expo-sqlite";
import type { HostRuntimeStoreOptions } from "@/host-runtime/store/host-runtime-store";
import { shareConnection } from "@/device/database";
import { createSqliteReplicaRowStore } from "@/replica/cache/row-store";
import { createMemoryStore } from "./memory-store";

const replicaRowStore = createSqliteReplicaRowStore(shareConnection(await openDatabaseAsync("replica")), 1);

/** For a store of saved hosts on a device of its own, from which no host can be reached and no daemon is looked for. */
export function createHostStoreOptions(texts: Record<string, string> = {}, passwords: Record<string, string> = {}) {
  const storage = createMemoryStore({ "@ruvak:e2e": "1", ...texts });
  const secrets = createMemoryStore(passwords);
  return {
    storage,
    credentials: { get: secrets.getItem, set: secrets.setItem, delete: secrets.removeItem },
    replicaRowStore,
    revokePushNotifications: async () => {},
    deps: {
      createClient() {
        throw new Error("Nobody answers");
      },
      connectToDaemon: () => Promise.reject(new Error("Nobody answers")),
      getClientId: async () => "test",
    },
  } satisfies HostRuntimeStoreOptions;
}
