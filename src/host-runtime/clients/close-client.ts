import type { DaemonClient } from "@/client/daemon-client";

/** For a client that nobody needs: whether that works or not, it is gone. */
export async function closeQuietly(client: DaemonClient): Promise<void> {
  try {
    await client.close();
  } catch (error) {
    console.warn("[HostRuntime] Failed to close a client", error);
  }
}

/** For one that somebody may still wait for. */
export function closeWhenAnswered(client: DaemonClient): void {
  if (client.isBusy) setTimeout(() => closeWhenAnswered(client), 1000);
  else void closeQuietly(client);
}
