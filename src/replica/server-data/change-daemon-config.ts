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
 * configuration that the one before has left. Fails if there is none to build on, or no host to send it to. A patch of
 * null changes nothing.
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
    const config = queryClient.getQueryData<MutableDaemonConfig>(daemonConfigQueryKey(serverId));
    // Fails at once while the host is away, instead of waiting until it is back.
    if (!config || !client.isConnected) throw new HostAwayError(serverId, away);
    const patch = buildPatch(config);
    return patch ? patchDaemonConfig({ ...host, client }, patch) : config;
  });
}
