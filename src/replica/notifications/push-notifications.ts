import { z } from "zod";
import { readValidatedString } from "@/base/key-value-store";
import type { DaemonClient } from "@/client/daemon-client";
import { keyValueStore } from "@/device/key-value-store";
import { canReceivePush, ensurePushPermission, fetchPushToken, hasPushPermission } from "@/device/push-token";
import { sessionStore } from "@/session/session-store";

const keyOf = (serverId: string) => `@ruvak:push-token:${serverId}`;

const readToken = (serverId: string) => readValidatedString(keyValueStore, keyOf(serverId), z.string().trim().min(1));

async function resolveToken(serverId: string): Promise<string | null> {
  if (!(await ensurePushPermission())) {
    await keyValueStore.removeItem(keyOf(serverId));
    return null;
  }
  const token = await fetchPushToken();
  if (!token) return readToken(serverId);
  await keyValueStore.setItem(keyOf(serverId), token);
  return token;
}

/** Resolves when an agent of the host is at work: from then on there can be something to tell. */
function whenAgentWorks(serverId: string, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const look = () => {
      const agents = sessionStore.getState().sessions.get(serverId)?.agents.values() ?? [];
      if (!signal.aborted && ![...agents].some(({ turn }) => turn.phase === "open")) return;
      stop();
      resolve();
    };
    const stop = sessionStore.subscribe(look);
    signal.addEventListener("abort", look);
    look();
  });
}

interface Host {
  client: DaemonClient;
  serverId: string;
}

/** Tells the host, with every connection, where it can notify this phone. Gives back what stops it. */
export function startPushNotifications({ client, serverId }: Host): () => void {
  if (!canReceivePush()) return () => {};
  const ending = new AbortController();
  const { signal } = ending;
  let token: string | null = null;
  const register = () => {
    if (!signal.aborted && token && client.isConnected) client.registerPushToken(token);
  };
  const prepare = async () => {
    // Asked at the first start, before anything has happened, most people say no.
    if (!(await hasPushPermission())) await whenAgentWorks(serverId, signal);
    if (signal.aborted) return;
    token = await resolveToken(serverId);
    register();
  };
  prepare().catch((error: unknown) => console.error("[PushNotifications] Failed to register push token", error));
  const unsubscribe = client.subscribeConnectionStatus(({ status }) => {
    if (status === "connected") register();
  });
  return () => {
    ending.abort();
    unsubscribe();
  };
}

/** Forgets the host's token, and asks the host to do the same when it can be reached. Never fails. */
export async function revokePushNotifications({ client, serverId }: { client?: DaemonClient; serverId: string }) {
  try {
    const token = await readToken(serverId);
    const canRevoke = client?.isConnected && client.getLastServerInfoMessage()?.features?.pushTokenRevocation;
    if (token && canRevoke) {
      await client.unregisterPushToken(token).catch((error) => {
        console.error("[PushNotifications] Failed to revoke push token", error);
      });
    }
    await keyValueStore.removeItem(keyOf(serverId));
  } catch (error) {
    console.error("[PushNotifications] Failed to remove local push subscription", error);
  }
}
