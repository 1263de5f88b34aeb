import type { QueryClient } from "@tanstack/query-core";
import { createSerialQueue } from "@/base/serial-queue";
import type { DaemonClient } from "@/client/daemon-client";
import { HostAwayError } from "@/client/errors";
import { i18n } from "@/i18n/i18n";
import type { MutableDaemonConfig, MutableDaemonConfigPatch } from "@/protocol/daemon-config";
import { requireClient } from "@/session/require-client";
import { daemonConfigQueryKey } from "./query-keys";

interface Host {
  client: Pick<DaemonClient, "patchDaemonConfig">;
  queryClient: QueryClient;
  serverId: string;
}

/** Sends a change, and puts the configuration that comes of it where all screens read it. */
export async function patchDaemonConfig(
  { client, queryClient, serverId }: Host,
  patch: MutableDaemonConfigPatch,
): Promise<MutableDaemonConfig> {
  const { config } = await client.patchDaemonConfig(patch);
  queryClient.setQueryData(daemonConfigQueryKey(serverId), config);
  return config;
}

/** By host. */
const queues = new Map<string, ReturnType<typeof createSerialQueue>>();

/**
 * For changes of a list, which a patch carries whole: changes to one host run one after another, and each is built on the
 * configuration that the one before has left. Fails while the host is away. A patch of null changes nothing.
 */
export function changeDaemonConfig(
  host: Omit<Host, "client">,
  buildPatch: (config: MutableDaemonConfig) => MutableDaemonConfigPatch | null,
): Promise<MutableDaemonConfig> {
  const { queryClient, serverId } = host;
  const inTurn = queues.get(serverId) ?? createSerialQueue();
  queues.set(serverId, inTurn);
  return inTurn(async () => {
    const away = i18n.t("workspace.terminal.hostDisconnected");
    const client = requireClient(serverId, away);
    // Fails at once, instead of waiting until the host is back.
    if (!client.isConnected) throw new HostAwayError(serverId, away);
    const known = queryClient.getQueryState<MutableDaemonConfig>(daemonConfigQueryKey(serverId));
    // What is known from before a line was cut may lack what others have changed, and would undo it.
    const config = known?.data && !known.isInvalidated ? known.data : (await client.getDaemonConfig()).config;
    const patch = buildPatch(config);
    return patch ? patchDaemonConfig({ ...host, client }, patch) : config;
  });
}
