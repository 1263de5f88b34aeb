import type { ObservedSubscription } from "../subscriptions/observed-subscription.ts";

/**
 * The first snapshot. A subscription that fails is released: the caller has no other hold on it, and it would start
 * again with every connection.
 */
export async function readyOrReleased<Snapshot>(
  subscription: Pick<ObservedSubscription<Snapshot>, "ready" | "release">,
): Promise<Snapshot> {
  try {
    return await subscription.ready;
  } catch (error) {
    subscription.release().catch(() => {}); // What fails here has ended the connection.
    throw error;
  }
}
