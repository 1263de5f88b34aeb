import { z } from "zod";
import { createStore, type StoreApi } from "zustand/vanilla";
import { keepStore } from "@/base/keep-store";
import type { KeyValueStore } from "@/base/key-value-store";
import { keyValueStore } from "@/device/key-value-store";
import { SERVICE_ROUTE_KINDS, type ServiceRouteKind } from "./script-links";

interface ServiceRoutePreferences {
  /** By host. Read it with `ownEntry`: the ids come from outside. */
  byServerId: Readonly<Record<string, ServiceRouteKind>>;
  setPreferredRoute: (serverId: string, kind: ServiceRouteKind) => void;
}

const StoredSchema = z.strictObject({ byServerId: z.record(z.string(), z.enum(SERVICE_ROUTE_KINDS)) });

/** By which way the person reaches the services of each host. */
export function createWorkspaceServiceRoutePreferencesStore(storage: KeyValueStore): StoreApi<ServiceRoutePreferences> {
  const store = createStore<ServiceRoutePreferences>()((set) => ({
    byServerId: {},
    setPreferredRoute: (serverId, kind) =>
      set(({ byServerId }) => ({ byServerId: { ...byServerId, [serverId]: kind } })),
  }));
  keepStore(store, {
    storage,
    key: "workspace-service-route-preferences",
    version: 1,
    select: ({ byServerId }) => ({ byServerId }),
    parse: (stored) => StoredSchema.safeParse(stored).data ?? {},
  });
  return store;
}

let store: StoreApi<ServiceRoutePreferences> | undefined;

/** The instance that the app uses. It reads what is kept when it is first asked for. */
export function getWorkspaceServiceRoutePreferencesStore(): StoreApi<ServiceRoutePreferences> {
  return (store ??= createWorkspaceServiceRoutePreferencesStore(keyValueStore));
}
