/*
 * Opens one subscription at the host for a route, either a checkout's diff or a workspace's
 * terminals, and copies each message into the query cache. Both kinds share a write helper that
 * looks up the matching queries afresh every time, so a query that joins later is served by the
 * next message. The caller holds the returned object and ends the subscription with its release.
 */
import type { QueryClient, QueryMeta } from "@tanstack/query-core";
import type { DaemonClient } from "@/client/daemon-client";
import { DaemonRpcError } from "@/client/errors";
import type { PayloadOf } from "@/client/message-types";
import { joinFileChanges } from "@/protocol/join-file-changes";
import { orderCheckoutDiffFiles } from "./diff-tree";
import { routeKey, type ServerDataRoute } from "./server-data-route";
import { shareCheckoutDiff, type CheckoutDiff } from "./share-diff";

/** A subscription that could not start tries again with the next connection. */
const reportError = (error: Error) => console.warn("[ServerData] A subscription could not start", error);

type ObservingClient = Pick<DaemonClient, "observeCheckoutDiff" | "observeTerminals">;

/** Asks the host for what a route tells, and writes it into every query that has the same route. */
export function observeRoute(route: ServerDataRoute, client: ObservingClient, queryClient: QueryClient) {
  const key = routeKey(route);
  const isRouted = (meta: QueryMeta | undefined) => meta?.serverData && routeKey(meta.serverData) === key;
  // An update that returns undefined leaves the query as it is; the refusal and release handling
  // below build on the previous value in this way.
  const write = <Data>(update: (previous: Data | undefined) => Data | undefined) => {
    // Observers of one query can carry different meta, so a match in any of them counts.
    for (const query of queryClient.getQueryCache().getAll())
      if (isRouted(query.meta) || query.observers.some((observer) => isRouted(observer.options.meta)))
        queryClient.setQueryData<Data>(query.queryKey, update);
  };

  if (route.domain === "checkoutDiff") {
    const show = ({ cwd, files, error, diffTooLarge }: CheckoutDiff) => {
      // These fields leave out isFormer, so the first push after a new subscription clears that
      // mark: the cached diff then differs from this one even if no file has changed.
      const diff = { cwd, files: orderCheckoutDiffFiles(joinFileChanges(files)), error, diffTooLarge };
      write<CheckoutDiff>((previous) => shareCheckoutDiff(previous, diff));
    };
    const subscription = client.observeCheckoutDiff(route.cwd, route.compare);
    subscription.subscribe({
      snapshot: show,
      update: (message) => message.type === "checkout_diff_update" && show(message.payload),
      error(error) {
        reportError(error);
        // Any other error is only logged and leaves the cache alone.
        if (!(error instanceof DaemonRpcError)) return;
        // Nothing more comes over this connection: whoever waits for the diff has to learn why there is none.
        const refusal = { cwd: route.cwd, files: [], error: { code: "UNKNOWN" as const, message: error.forPeople } };
        // A diff that is already there is worth more than the refusal and stays.
        write<CheckoutDiff>((previous) => previous ?? refusal);
      },
    });
    return {
      release() {
        // The files stay readable and are only marked; a query without data gets none.
        write<CheckoutDiff>((previous) => previous && { ...previous, isFormer: true });
        return subscription.release();
      },
    };
  }

  const { cwd, workspaceId } = route;
  const show = (pushed: PayloadOf<"terminals_changed">) => {
    // Strict equality also serves a route without a workspace: it gets just the terminals that
    // name none.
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
