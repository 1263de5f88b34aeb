import type { DaemonClient } from "@/client/daemon-client";

/** For a client that is no longer needed. A failure is only logged. */
export async function closeQuietly(client: DaemonClient): Promise<void> {
  try {
    await client.close();
  } catch (error) {
    console.warn("[HostRuntime] Failed to close a client", error);
  }
}

/** For a client whose answers may still be waited for. */
export function closeWhenAnswered(client: DaemonClient): void {
  if (client.isBusy) setTimeout(() => closeWhenAnswered(client), 1000);
  else void closeQuietly(client);
}
