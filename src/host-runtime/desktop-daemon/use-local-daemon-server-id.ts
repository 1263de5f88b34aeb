import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { getDesktopDaemonStatus } from "./desktop-daemon-commands";

const POLL_MS = 1000;

export type LocalDaemonServerIdState =
  | { status: "loading" }
  | { status: "error" }
  | { status: "resolved"; serverId: string | null };

async function loadDesktopDaemonServerId(): Promise<{ serverId: string | null }> {
  return { serverId: (await getDesktopDaemonStatus()).serverId.trim() || null };
}

/** Asked for until the shell's daemon has an id, which it then keeps. */
function useLocalDaemonServerIdQuery() {
  const [enabled] = useState(isDesktopShellRuntime);
  const query = useQuery({
    queryKey: ["desktop-daemon-server-id"],
    queryFn: loadDesktopDaemonServerId,
    enabled,
    gcTime: Infinity,
    staleTime: Infinity,
    retry: false,
    refetchOnMount: false,
    refetchOnReconnect: false,
    refetchOnWindowFocus: false,
    refetchInterval: ({ state }) => (state.data?.serverId ? false : POLL_MS),
  });
  return { ...query, enabled };
}

/** The server id of the daemon that the desktop shell runs on this machine; null elsewhere, and while it is not known. */
export function useLocalDaemonServerId(): string | null {
  return useLocalDaemonServerIdQuery().data?.serverId ?? null;
}

/** Tells "there is none" from "not known yet". */
export function useLocalDaemonServerIdState(): LocalDaemonServerIdState {
  const { enabled, data, isError, errorUpdateCount } = useLocalDaemonServerIdQuery();
  if (!enabled) return { status: "resolved", serverId: null };
  // While a first answer is asked for again, the query itself forgets that it has failed.
  if (isError || (!data && errorUpdateCount > 0)) return { status: "error" };
  return data ? { status: "resolved", serverId: data.serverId } : { status: "loading" };
}

export function useIsLocalDaemon(serverId: string): boolean {
  const local = useLocalDaemonServerId();
  return local !== null && serverId.trim() === local;
}
