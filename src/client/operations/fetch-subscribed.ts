import type { ObservedSubscription, SubscriptionSnapshot } from "../subscriptions/observed-subscription.ts";
import { readyOrReleased } from "./ready-or-released.ts";

/** Fetches a list and stays subscribed to it: gives the first snapshot together with the subscription. */
export async function fetchSubscribed<Snapshot extends SubscriptionSnapshot>(
  subscribe: { subscriptionId?: string },
  observe: () => ObservedSubscription<Snapshot>,
) {
  if (subscribe.subscriptionId !== undefined) throw new Error("Subscription IDs are assigned by the host");
  const subscription = observe();
  return { ...(await readyOrReleased(subscription)), subscription };
}
