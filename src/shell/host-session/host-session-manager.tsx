/*
 * Mounts a session for each saved host as soon as it has a client, and takes it down when the host
 * or its client goes. Within the session, an effect that draws nothing moves old favourite
 * profiles over to the host.
 */
import { useEffect } from "react";
import type { DaemonClient } from "@/client/daemon-client";
import { useHostRuntimeClient, useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { useHosts } from "@/host-runtime/use-hosts";
import { useSessionStore } from "@/session/use-session-store";
import { legacyFavoriteProfileMigration } from "../migrations/legacy-favorite-profile-migration";
import { SessionProvider } from "./session-provider";

/** Keeps a session with every saved host that has a client. */
export function HostSessionManager() {
  // The key ties a session to its host, so that a change in the order of the hosts does not
  // restart any.
  return useHosts().map(({ serverId }) => <ManagedDaemonSession key={serverId} serverId={serverId} />);
}

/** What else goes on with a host for as long as it has a client stands in its session. */
function ManagedDaemonSession({ serverId }: { serverId: string }) {
  const client = useHostRuntimeClient(serverId);
  if (!client) return null;
  return (
    <SessionProvider serverId={serverId} client={client}>
      <LegacyFavoriteProfileMigrationBootstrap serverId={serverId} client={client} />
    </SessionProvider>
  );
}

function LegacyFavoriteProfileMigrationBootstrap({ serverId, client }: { serverId: string; client: DaemonClient }) {
  const isConnected = useHostRuntimeIsConnected(serverId);
  const serverInfo = useSessionStore(({ sessions }) => sessions.get(serverId)?.serverInfo);
  useEffect(() => {
    // Waits for both, since the info may stay in the store while the connection is down. A
    // reconnection or a new info object runs this again, so migrateHost has to bear repeated
    // calls.
    if (!serverInfo || !isConnected) return;
    legacyFavoriteProfileMigration
      .migrateHost(serverId, client)
      .catch((error: unknown) => console.warn("[AgentProfiles] Failed to migrate legacy favourites", error));
  }, [serverId, client, isConnected, serverInfo]);
  return null;
}
