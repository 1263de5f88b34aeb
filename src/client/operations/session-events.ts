import type { SessionEventSubscription } from "../../protocol/connection-messages.ts";
import type { ClientCore } from "../client-core.ts";
import type { ObserveOptions } from "../subscriptions/connection-subscriptions.ts";

export function sessionEventOperations({ subscriptions }: ClientCore) {
  return {
    /** Follows pushes that belong to no single agent or workspace. `notifications` marks the ones shown as notices. */
    observeEvents(
      events: SessionEventSubscription[],
      { notifications, ...options }: ObserveOptions & { notifications?: boolean } = {},
    ) {
      const request = { type: "session.events.set_subscription.request" as const, events, notifications };
      return subscriptions.observe("session.events.set_subscription.response", request, options);
    },
  };
}
