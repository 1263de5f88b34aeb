import { toErrorMessage } from "../../base/error-message.ts";
import type { MessageOf } from "../message-types.ts";
import type { ObservedSubscription, SubscriptionSnapshot } from "./observed-subscription.ts";

export type TimelineEvent =
  | MessageOf<"agent_stream">
  | MessageOf<"agent.timeline.replacement">
  /** The connection was gone for a while: what happened in between has to be fetched. */
  | {
      type: "agent.timeline.subscription_restored";
      payload: { agentId: string; subscriptionId: string | null | undefined };
    }
  /** The last event: it could not be started, or not again. */
  | { type: "agent.timeline.error"; payload: { agentId: string; error: string } };

/** Calling it ends the subscription. */
export interface TimelineSubscription {
  (): void;
  readonly subscriptionId: string | undefined;
  /** Settles with the first start. It need not be awaited. */
  readonly ready: Promise<void>;
  /** Ends it: the listener hears nothing more from now on. */
  release(): Promise<void>;
}

/**
 * Turns what a subscription delivers into the events of one agent's timeline. `failed` takes what the listener and the
 * release throw.
 */
export function subscribeTimeline(
  agentId: string,
  subscription: ObservedSubscription<SubscriptionSnapshot>,
  listener: (event: TimelineEvent) => void,
  failed: (error: unknown) => void,
): TimelineSubscription {
  let hasStarted = false;
  let isReleased = false;

  function notify(event: TimelineEvent): void {
    try {
      listener(event);
    } catch (error) {
      failed(error);
    }
  }
  function release(): Promise<void> {
    isReleased = true;
    return subscription.release();
  }
  function stop(): void {
    release().catch(failed);
  }
  function fail(error: unknown): void {
    if (isReleased) return;
    notify({ type: "agent.timeline.error", payload: { agentId, error: toErrorMessage(error) } });
    stop();
  }

  subscription.subscribe({
    snapshot({ subscriptionId }) {
      if (hasStarted) notify({ type: "agent.timeline.subscription_restored", payload: { agentId, subscriptionId } });
      hasStarted = true;
    },
    update(message) {
      if (message.type === "agent_stream" || message.type === "agent.timeline.replacement") notify(message);
    },
    error: fail,
  });
  const ready = subscription.ready.then(() => {});
  ready.catch(fail);
  const handle = Object.assign(stop, { ready, release, subscriptionId: undefined });
  return Object.defineProperty(handle, "subscriptionId", { get: () => subscription.subscriptionId });
}
