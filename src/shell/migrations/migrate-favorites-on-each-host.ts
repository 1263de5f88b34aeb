/*
 * Registers work that begins the favourites migration whenever a host's status turns to connected.
 * A failed run is only logged, since the next connection tries again, and after a success the
 * stored mark ends later runs early.
 */
import { hostWorks } from "@/host-runtime/session/host-work";
import { legacyFavoriteProfileMigration } from "./legacy-favorite-profile-migration";

/** Whenever a host is connected, until it has succeeded there. */
export function migrateFavoritesOnEachHost(): void {
  hostWorks.register(({ serverId, client }) =>
    client.subscribeConnectionStatus(({ status }) => {
      if (status !== "connected") return;
      legacyFavoriteProfileMigration
        .migrateHost(serverId, client)
        .catch((error: unknown) => console.warn("[AgentProfiles] Failed to migrate legacy favourites", error));
    }),
  );
}
