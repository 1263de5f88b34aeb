/*
 * Gets this phone's push token, keeps it on the device under a key for each host, and registers it
 * with the host at each connection. Starting returns a function that ends this; revoking removes
 * the kept token and, if the host is connected and supports it, unregisters it there as well. The
 * kept copy is what lets a revocation work without fetching a token again.
 */
import { z } from "zod";
import { readValidatedString } from "@/base/key-value-store";
import type { DaemonClient } from "@/client/daemon-client";
import { keyValueStore } from "@/device/key-value-store";
import { ensurePushPermission, fetchPushToken } from "@/device/push-token";

const keyOf = (serverId: string) => `@ruvak:push-token:${serverId}`;

const readToken = (serverId: string) => readValidatedString(keyValueStore, keyOf(serverId), z.string().trim().min(1));

async function resolveToken(serverId: string): Promise<string | null> {
  if (!(await ensurePushPermission())) {
    await keyValueStore.removeItem(keyOf(serverId));
    return null;
  }
  const token = await fetchPushToken();
  // With permission but no fresh token, the one kept from an earlier run is used.
  if (!token) return readToken(serverId);
  await keyValueStore.setItem(keyOf(serverId), token);
  return token;
}

interface Host {
  client: DaemonClient;
  serverId: string;
}

/** Tells the host, with every connection, where it can notify this phone. Gives back what stops it. */
export function startPushNotifications({ client, serverId }: Host): () => void {
  let stopped = false;
  let token: string | null = null;
  // Called when the token resolves and at each connection. Whichever of the two comes first finds
  // the other missing and does nothing, so the later one registers.
  const register = () => {
    if (!stopped && token && client.isConnected) client.registerPushToken(token);
  };
  resolveToken(serverId)
    .then((resolved) => {
      token = resolved;
      register();
    })
    .catch((error) => console.error("[PushNotifications] Failed to register push token", error));
  const unsubscribe = client.subscribeConnectionStatus(({ status }) => {
    if (status === "connected") register();
  });
  // Resolving the token can't be called off; the flag keeps one that arrives late from being
  // registered.
  return () => {
    stopped = true;
    unsubscribe();
  };
}

/** Forgets the host's token, and asks the host to do the same when it can be reached. Never fails. */
export async function revokePushNotifications({ client, serverId }: { client?: DaemonClient; serverId: string }) {
  try {
    const token = await readToken(serverId);
    const canRevoke = client?.isConnected && client.getLastServerInfoMessage()?.features?.pushTokenRevocation;
    if (token && canRevoke) {
      // Has its own catch so that a failed request to the host doesn't skip the removal below.
      await client.unregisterPushToken(token).catch((error) => {
        console.error("[PushNotifications] Failed to revoke push token", error);
      });
    }
    await keyValueStore.removeItem(keyOf(serverId));
  } catch (error) {
    console.error("[PushNotifications] Failed to remove local push subscription", error);
  }
}
