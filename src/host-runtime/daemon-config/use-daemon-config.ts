import { useQueryClient } from "@tanstack/react-query";
import { useMemo } from "react";
import { i18n } from "@/i18n/i18n";
import type { MutableDaemonConfig, MutableDaemonConfigPatch } from "@/protocol/daemon-config";
import { changeDaemonConfig, patchDaemonConfig } from "@/replica/server-data/change-daemon-config";
import { daemonConfigQueryKey } from "@/replica/server-data/query-keys";
import { requireClient } from "@/session/require-client";
import { useHostQuery } from "../use-host-query";
import { useHostRuntimeClient } from "../use-host-runtime";

export interface DaemonConfigAccess {
  /** Null until the host has sent it. */
  config: MutableDaemonConfig | null;
  isLoading: boolean;
  /** Gives the new configuration, or nothing while the host has no client. */
  patchConfig: (patch: MutableDaemonConfigPatch) => Promise<MutableDaemonConfig | undefined>;
  /**
   * For a change of a list, which a patch carries whole: built on the newest configuration when its turn comes. Fails if
   * it can't be sent. A patch of null changes nothing.
   */
  changeConfig: (
    buildPatch: (config: MutableDaemonConfig) => MutableDaemonConfigPatch | null,
  ) => Promise<MutableDaemonConfig>;
}

/** A host's own settings. All screens that show them see a change at once. */
export function useDaemonConfig(serverId: string | null | undefined): DaemonConfigAccess {
  const host = serverId ?? "";
  const client = useHostRuntimeClient(host);
  const queryClient = useQueryClient();
  const { data, isLoading } = useHostQuery(host, {
    isPushed: true,
    queryKey: daemonConfigQueryKey(host),
    queryFn: async () =>
      (await requireClient(host, i18n.t("workspace.terminal.hostDisconnected")).getDaemonConfig()).config,
  });
  const actions = useMemo(
    () => ({
      patchConfig: async (patch: MutableDaemonConfigPatch) =>
        client && host ? patchDaemonConfig({ client, queryClient, serverId: host }, patch) : undefined,
      changeConfig: (buildPatch: Parameters<DaemonConfigAccess["changeConfig"]>[0]) =>
        changeDaemonConfig({ queryClient, serverId: host }, buildPatch),
    }),
    [client, queryClient, host],
  );
  return { config: data ?? null, isLoading, ...actions };
}
