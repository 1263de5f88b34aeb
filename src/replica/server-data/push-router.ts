import type { QueryCacheNotifyEvent, QueryClient } from "@tanstack/query-core";
import type { DaemonClient } from "@/client/daemon-client";
import { DaemonConfigChangedStatusPayloadSchema } from "@/protocol/status-payloads";
import {
  applyProvidersSnapshotUpdate,
  refetchUnfinishedSnapshots,
  type FetchProvidersSnapshot,
} from "./apply-providers-snapshot";
import { observeRoute } from "./observe-route";
import { daemonConfigQueryKey, daemonPairingOfferQueryKey } from "./query-keys";
import { routeKey, type ServerDataRoute } from "./server-data-route";

interface PushRouterOptions {
  client: Pick<DaemonClient, "observeCheckoutDiff" | "observeTerminals" | "observeEvents" | "getProvidersSnapshot">;
  queryClient: QueryClient;
  serverId: string;
  /** Completes a snapshot that the host only names, which takes the device's own copies. */
  fetchProvidersSnapshot: FetchProvidersSnapshot;
}

/** The events by which a query can begin or cease to want something of a host. */
const wishEvents = new Set<QueryCacheNotifyEvent["type"]>([
  "observerAdded",
  "observerRemoved",
  "observerOptionsUpdated",
]);

/**
 * Puts what a host pushes into the query cache, while its client is the active one. A checkout's diff and a
 * workspace's terminals are asked for as long as an observed query has a route for them; their data stays. Gives back
 * what ends it.
 */
export function mountServerDataPushRouter(options: PushRouterOptions): () => void {
  const { client, queryClient, serverId } = options;
  const queryCache = queryClient.getQueryCache();
  const subscriptions = new Map<string, { release: () => Promise<void> }>();
  let isMounted = true;
  let isReconciling = false;

  function wantedRoutes(): Map<string, ServerDataRoute> {
    // Each observer has its own say: a hidden panel's must not end what a visible one shows.
    const observers = queryCache.getAll().flatMap((query) => query.observers);
    const routes = observers.flatMap(({ options: { meta } }) => meta?.serverData ?? []);
    const wanted = routes.filter((route) => route.enabled && route.serverId === serverId);
    return new Map(wanted.map((route) => [routeKey(route), route]));
  }

  function reconcile(): void {
    isReconciling = false;
    if (!isMounted) return;
    const wanted = wantedRoutes();
    for (const [key, subscription] of subscriptions) {
      if (wanted.has(key)) continue;
      subscriptions.delete(key);
      release(subscription);
    }
    for (const [key, route] of wanted)
      if (!subscriptions.has(key)) subscriptions.set(key, observeRoute(route, client, queryClient));
  }

  const stopWatching = queryCache.subscribe(({ type, query }) => {
    const isOurs = subscriptions.size > 0 || query.observers.some(({ options: { meta } }) => meta?.serverData);
    if (isReconciling || !isOurs || !wishEvents.has(type)) return;
    isReconciling = true;
    // A panel that takes another's place ends one wish and begins the same one.
    void Promise.resolve().then(reconcile);
  });
  const events = client.observeEvents(["providers_snapshot_update", "status.daemon_config_changed"]);
  events.subscribe({
    snapshot: () => void refetchUnfinishedSnapshots(options),
    update(message) {
      if (message.type === "providers_snapshot_update") void applyProvidersSnapshotUpdate(options, message.payload);
      if (message.type !== "status") return;
      const { data: changed } = DaemonConfigChangedStatusPayloadSchema.safeParse(message.payload);
      if (changed) {
        queryClient.setQueryData(daemonConfigQueryKey(serverId), changed.config);
        void queryClient.invalidateQueries({ queryKey: daemonPairingOfferQueryKey(serverId) });
      }
    },
  });
  reconcile();

  return () => {
    isMounted = false;
    stopWatching();
    for (const subscription of [events, ...subscriptions.values()]) release(subscription);
  };
}

function release(subscription: { release: () => Promise<void> }): void {
  subscription.release().catch((error) => console.warn("[ServerData] A subscription could not be ended", error));
}
