/*
 * Joins a subscription to the stream router, so that a terminal's binary frames reach one
 * callback. Each snapshot brings a slot, which is attached under the current subscription id;
 * frames in that slot then go through `receive` to the callback. A release, an abort or the
 * terminal's exit detaches the slot first and gives the subscription back afterwards.
 */
import type { TerminalRestore } from "../../protocol/terminal-messages.ts";
import type { ClientCore } from "../client-core.ts";
import type { PayloadOf } from "../message-types.ts";
import type { ObserveOptions } from "../subscriptions/connection-subscriptions.ts";
import type { ObservedSubscription } from "../subscriptions/observed-subscription.ts";
import type { TerminalStreamMessage, TerminalStreamRouter } from "./terminal-stream-router.ts";

declare const queueMicrotask: (run: () => void) => void; // Phones have it, their types do not.

export interface ObserveTerminalOptions extends ObserveOptions {
  restore?: TerminalRestore | undefined;
}

/** Follows what a terminal shows, from one connection to the next, until it is released or the terminal exits. */
export function observeTerminal(
  { subscriptions, logger }: ClientCore,
  streams: TerminalStreamRouter,
  terminalId: string,
  callback: (message: TerminalStreamMessage) => void,
  { restore, ...options }: ObserveTerminalOptions = {},
): ObservedSubscription<PayloadOf<"subscribe_terminal_response">> {
  const { signal } = options;
  if (signal?.aborted) throw signal.reason ?? new Error("Subscription aborted");
  const request = { type: "subscribe_terminal_request" as const, terminalId, restore };
  const subscription = subscriptions.observe("subscribe_terminal_response", request, options);
  let detach: (() => void) | undefined;

  const release = () => {
    // Output stops at once, without waiting for the daemon to be told. There is nothing to detach
    // when no snapshot has brought a slot yet.
    detach?.();
    signal?.removeEventListener("abort", end);
    return subscription.release();
  };
  const end = () => {
    release().catch((error: unknown) => logger.error({ err: error }, "Terminal release failed"));
  };
  const receive = (message: TerminalStreamMessage) => {
    try {
      // The router calls its callbacks unguarded, so an error let through here would keep the
      // frame from the other followers.
      callback(message);
    } catch (error) {
      logger.error({ err: error }, "Terminal observer failed");
    }
  };
  // The subscription hears the signal by itself, but it knows nothing of the slot, which has to be
  // detached too.
  signal?.addEventListener("abort", end);

  subscription.subscribe({
    snapshot(answer) {
      const { subscriptionId } = subscription;
      if (!("slot" in answer) || subscriptionId === undefined) return;
      detach = streams.attach(subscriptionId, terminalId, answer.slot, receive);
    },
    update(message) {
      if (message.type !== "terminal_stream_exit") return;
      detach?.();
      // Releasing clears the listener set. Done right here, in the middle of the loop over that
      // set, it would cut off the listeners still to come.
      queueMicrotask(end); // The other listeners hear of the exit first.
    },
  });
  return {
    // Read anew each time, since a reconnection changes the id.
    get subscriptionId() {
      return subscription.subscriptionId;
    },
    ready: subscription.ready,
    subscribe: (listener) => subscription.subscribe(listener),
    release,
  };
}
