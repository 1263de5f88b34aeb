import { useHostRuntimeClient } from "@/host-runtime/use-host-runtime";
import { useHosts } from "@/host-runtime/use-hosts";
import { SessionProvider } from "./session-provider";

/** Keeps a session with every saved host that has a client. */
export function HostSessionManager() {
  return useHosts().map(({ serverId }) => <ManagedDaemonSession key={serverId} serverId={serverId} />);
}

function ManagedDaemonSession({ serverId }: { serverId: string }) {
  const client = useHostRuntimeClient(serverId);
  return client && <SessionProvider serverId={serverId} client={client} />;
}
