import { CancelledError, type QueryClient } from "@tanstack/query-core";
import type { DaemonClient } from "@/client/daemon-client";
import type { ProvidersSnapshotPayload } from "@/protocol/provider-messages";
import { normalizeWorkspacePath } from "@/session/workspace-identity";
import { agentCommandsQueryRoot, providersSnapshotQueryKey, providersSnapshotQueryRoot } from "./query-keys";

interface Host {
  client: Pick<DaemonClient, "getProvidersSnapshot">;
  queryClient: QueryClient;
  serverId: string;
}

/** Gives the snapshot of a directory, or of the host's home, whole. With one at hand it asks for no other. */
export type FetchProvidersSnapshot = (
  options: Host & { cwd: string | null; snapshot?: ProvidersSnapshotPayload; signal?: AbortSignal },
) => Promise<ProvidersSnapshotPayload>;

/** Puts a pushed snapshot in the place of the fetched one, and of any fetch under way. */
export async function applyProvidersSnapshotUpdate(
  { client, queryClient, serverId, fetchProvidersSnapshot }: Host & { fetchProvidersSnapshot: FetchProvidersSnapshot },
  payload: Omit<ProvidersSnapshotPayload, "requestId">,
): Promise<void> {
  const cwd = normalizeWorkspacePath(payload.cwd);
  const queryKey = providersSnapshotQueryKey(serverId, cwd);
  const before = queryClient.getQueryData<ProvidersSnapshotPayload>(queryKey);
  let pushed: ProvidersSnapshotPayload | undefined = { ...payload, requestId: "providers_snapshot_update" };
  try {
    await queryClient.cancelQueries({ queryKey, exact: true });
    await queryClient.fetchQuery({
      queryKey,
      staleTime: 0,
      structuralSharing: false,
      retry: false,
      queryFn({ signal }) {
        const snapshot = pushed;
        // The cache keeps this function for later: by then the host has to be asked.
        pushed = undefined;
        return fetchProvidersSnapshot({ client, queryClient, serverId, cwd, snapshot, signal });
      },
    });
  } catch (error) {
    // A newer push takes its place.
    if (!(error instanceof CancelledError)) console.warn("[ServerData] A providers snapshot was not applied", error);
    return;
  }
  if (!payload.snapshotHash || payload.snapshotHash !== before?.snapshotHash)
    void queryClient.invalidateQueries({ queryKey: agentCommandsQueryRoot(serverId) });
}

/**
 * A screen can fetch its providers before this connection has subscribed to news of them. If the host was still
 * checking some of them then, its final word may have been missed, so these snapshots are fetched again.
 */
export async function refetchUnfinishedSnapshots({ queryClient, serverId }: Omit<Host, "client">): Promise<void> {
  const queryKey = providersSnapshotQueryRoot(serverId);
  const underWay = queryClient.getQueryCache().findAll({ queryKey, fetchStatus: "fetching" });
  await Promise.allSettled(underWay.map(async ({ promise }) => promise));
  await queryClient.invalidateQueries({
    queryKey,
    predicate({ state }) {
      const snapshot = state.data as ProvidersSnapshotPayload | undefined;
      return snapshot?.entries.some(({ status }) => status === "loading") ?? false;
    },
  });
}
