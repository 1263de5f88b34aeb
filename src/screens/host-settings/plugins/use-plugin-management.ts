import { useMutation } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { toErrorMessage } from "@/base/error-message";
import { createSerialQueue } from "@/base/serial-queue";
import { useHostQuery } from "@/host-runtime/use-host-query";
import { useHostRuntimeClient, useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { requireClient } from "@/session/require-client";
import { useStableEvent } from "@/ui/use-stable-event";

export type PluginRowAction = "reload" | "enable" | "disable" | "remove";

interface Management {
  action: "install" | "global" | PluginRowAction;
  pluginId?: string;
  /** Does it, and gives what to say of it. */
  run: () => Promise<string>;
}

/** The plugins that a host has, as of the last change that it told of, and one thing at a time to do with them. */
export function usePluginManagement(serverId: string, isSupported: boolean) {
  const client = useHostRuntimeClient(serverId);
  const isConnected = useHostRuntimeIsConnected(serverId);
  const list = useHostQuery(serverId, {
    queryKey: ["plugins", serverId],
    queryFn: async () => requireClient(serverId, "Plugin host is offline").listPlugins(),
    enabled: isSupported,
    dataShape: "list",
    staleTimeMs: 1000,
  });

  const [oneAfterAnother] = useState(createSerialQueue);
  const { refetch } = list;
  const refresh = useStableEvent(() => oneAfterAnother(() => refetch()));
  useEffect(() => {
    if (!client || !isConnected || !isSupported) return undefined;
    const events = client.observeEvents(["status.plugin_catalog_changed"]);
    events.subscribe({
      snapshot() {},
      update(message) {
        if (message.type === "status" && message.payload.status === "plugin_catalog_changed") void refresh();
      },
    });
    return () => {
      events.release().catch((error: unknown) => {
        if (client.isConnected) console.warn("[Plugins] Failed to release catalog", error);
      });
    };
  }, [client, isConnected, isSupported, refresh]);

  /** Said at once: the host may take its time with the list. */
  const [done, setDone] = useState<string | null>(null);
  const managing = useMutation({
    async mutationFn({ run }: Management) {
      setDone(null);
      setDone(await run());
      await refresh();
    },
  });
  const { error, isPending, variables } = managing;
  return {
    list,
    manage: managing.mutate,
    isPending,
    /** What is under way. */
    pending: isPending ? variables : undefined,
    /** How the last one went, until the next begins. */
    feedback: error
      ? { kind: "error" as const, message: toErrorMessage(error) }
      : done === null
        ? null
        : { kind: "success" as const, message: done },
  };
}
