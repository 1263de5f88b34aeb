import { z } from "zod";
import { readValidatedString, type KeyValueStore } from "@/base/key-value-store";
import type { SecretStore } from "@/base/secret-store";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { keyValueStore } from "@/device/key-value-store";
import { subscribeStoredByOtherTabs } from "@/device/other-tabs";
import { secretStore } from "@/device/secret-store";
import { createReplicaRowStore } from "@/replica/cache/create-replica-row-store";
import { ReplicaCache } from "@/replica/cache/replica-cache";
import type { ReplicaRowStore } from "@/replica/cache/row-store";
import { revokePushNotifications } from "@/replica/notifications/push-notifications";
import { createDefaultDeps, type HostRuntimeDeps, type HostRuntimePorts } from "../clients/host-runtime-deps";
import { desktopDaemonTransport } from "../desktop-daemon/desktop-daemon-transport";
import { findLocalDaemon } from "./find-local-daemon";
import { createHostAdditions } from "./host-additions";
import { createHostRuntimes } from "./host-runtimes";
import { STORAGE_KEY } from "./host-registry";
import { readInitialDaemonConnectionHint, type InitialDaemonConnectionHint } from "./initial-connection-hint";
import { createSavedHosts } from "./saved-hosts";

/** Set once the person has been asked about a daemon that the app had found by itself. */
const OFFERED_KEY = "@ruvak:found-host-offered";

/** For tests. Whatever is left out is as in the running app. */
export interface HostRuntimeStoreOptions {
  deps?: HostRuntimeDeps & { readInitialConnectionHint?: () => InitialDaemonConnectionHint | null };
  /** What the shell brings from higher floors. */
  ports?: HostRuntimePorts;
  storage?: KeyValueStore;
  credentials?: SecretStore;
  replicaRowStore?: ReplicaRowStore;
  revokePushNotifications?: typeof revokePushNotifications;
}

export type HostRuntimeStore = ReturnType<typeof createHostRuntimeStore>;

/** The app's saved hosts, the ways of adding one, and all that runs for them. Screens read it through its hooks. */
export function createHostRuntimeStore(options: HostRuntimeStoreOptions = {}) {
  const { ports = {}, storage = keyValueStore, credentials = secretStore } = options;
  const deps = options.deps ?? createDefaultDeps({ desktopTransport: desktopDaemonTransport, ...ports });
  const readHint = options.deps?.readInitialConnectionHint ?? readInitialDaemonConnectionHint;
  const revoke = options.revokePushNotifications ?? revokePushNotifications;
  let hasBooted = false;
  let doesPageWantPassword = false;
  let booting: Promise<void> | undefined;

  const hosts = createSavedHosts({
    storage,
    credentials,
    beforeRemoval(serverId) {
      const client = runtimes.getClient(serverId);
      return revoke({ serverId, ...(client && { client }) });
    },
  });
  // Tabs share only the device's own storage.
  if (storage === keyValueStore) subscribeStoredByOtherTabs(STORAGE_KEY, () => void hosts.followOtherTabs());
  const replicaCache = new ReplicaCache(options.replicaRowStore ?? createReplicaRowStore());
  const runtimes = createHostRuntimes(hosts, { deps, replicaCache });
  const additions = createHostAdditions(hosts, runtimes, deps);

  async function bootOnce(): Promise<void> {
    await hosts.readSavedHosts().catch((error: unknown) => {
      console.error("[HostRuntime] Failed to load host registry from storage", error);
    });
    // Tests that steer the app bring their own hosts, and the desktop shell starts a daemon of its own.
    const isSteered = readValidatedString(storage, "@ruvak:e2e", z.string().min(1)).catch(() => true);
    if ((await isSteered) || isDesktopShellRuntime()) return;
    await findLocalDaemon({ ...hosts, ...additions, offerFoundConnection }, readHint(), () => {
      doesPageWantPassword = true;
    });
  }

  /** Once: whoever has said no can still add it by its address. */
  async function offerFoundConnection(found: Parameters<typeof additions.offerFoundConnection>[0]): Promise<void> {
    if (await storage.getItem(OFFERED_KEY)) return;
    await additions.offerFoundConnection(found);
    await storage.setItem(OFFERED_KEY, "true");
  }

  return {
    ...hosts,
    ...additions,
    ...runtimes,

    /** While it is false, a daemon may still be found that was never added. */
    hasBooted: () => hasBooted,

    /** The daemon that has served the page is not saved yet, since it wants a password. */
    doesPageWantPassword: () => doesPageWantPassword,

    /** Loads the saved hosts, then looks for a daemon that is not saved yet. Never fails; only the first call counts. */
    boot(): Promise<void> {
      booting ??= bootOnce().finally(() => {
        hasBooted = true;
        hosts.emitHostList();
      });
      return booting;
    },
  };
}
