import type { QueryCacheNotifyEvent, QueryClient, QueryMeta } from "@tanstack/query-core";
import type { DaemonClient } from "@/client/daemon-client";
import type { PayloadOf } from "@/client/message-types";
import { DaemonConfigChangedStatusPayloadSchema } from "@/protocol/status-payloads";
import { applyProvidersSnapshotUpdate, type FetchProvidersSnapshot } from "./apply-providers-snapshot";
import { orderCheckoutDiffFiles } from "./diff-tree";
import { daemonConfigQueryKey, daemonPairingOfferQueryKey } from "./query-keys";
import type { ServerDataRoute } from "./server-data-route";
import { shareCheckoutDiff, type CheckoutDiff } from "./share-diff";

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
      if (!subscriptions.has(key)) subscriptions.set(key, observeRoute(route, options));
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
    snapshot: () => {},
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

/** The same for queries that want the same of the same host. */
function routeKey(route: ServerDataRoute): string {
  const { domain, serverId, cwd } = route;
  if (domain === "workspaceTerminals") return JSON.stringify([domain, serverId, cwd, route.workspaceId]);
  const { mode, baseRef, ignoreWhitespace = false } = route.compare;
  return JSON.stringify([domain, serverId, cwd, route.subscriptionId, mode, baseRef, ignoreWhitespace]);
}

function release(subscription: { release: () => Promise<void> }): void {
  subscription.release().catch((error) => console.warn("[ServerData] A subscription could not be ended", error));
}

/** A subscription that could not start tries again with the next connection. */
const reportError = (error: Error) => console.warn("[ServerData] A subscription could not start", error);

function observeRoute(route: ServerDataRoute, { client, queryClient }: PushRouterOptions) {
  const key = routeKey(route);
  const isRouted = (meta: QueryMeta | undefined) => meta?.serverData && routeKey(meta.serverData) === key;
  const write = <Data>(update: (previous: Data | undefined) => Data) => {
    for (const query of queryClient.getQueryCache().getAll())
      if (isRouted(query.meta) || query.observers.some((observer) => isRouted(observer.options.meta)))
        queryClient.setQueryData<Data>(query.queryKey, update);
  };

  if (route.domain === "checkoutDiff") {
    const show = ({ cwd, files, error, diffTooLarge }: CheckoutDiff) => {
      const diff = { cwd, files: orderCheckoutDiffFiles(files), error, diffTooLarge };
      write<CheckoutDiff>((previous) => shareCheckoutDiff(previous, diff));
    };
    const subscription = client.observeCheckoutDiff(route.cwd, route.compare);
    subscription.subscribe({
      snapshot: show,
      update: (message) => message.type === "checkout_diff_update" && show(message.payload),
      error: reportError,
    });
    return subscription;
  }

  const { cwd, workspaceId } = route;
  const show = (pushed: PayloadOf<"terminals_changed">) => {
    const terminals = pushed.terminals.filter((terminal) => terminal.workspaceId === workspaceId);
    write<PayloadOf<"list_terminals_response">>((previous) => ({
      cwd: pushed.cwd,
      terminals,
      requestId: previous?.requestId ?? "terminals-changed",
    }));
  };
  const subscription = client.observeTerminals({ cwd, workspaceId });
  subscription.subscribe({
    snapshot: show,
    update: (message) => message.type === "terminals_changed" && show(message.payload),
    error: reportError,
  });
  return subscription;
}
