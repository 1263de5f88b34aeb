/*
 * Builds the function that opens subscriptions through a request and its answer. For a start,
 * `ask` sends the request and hands the accepted payload to `deliver` from inside `selectPayload`,
 * while the answer is still being handled. A refusal or failure is thrown on to whoever runs the
 * start. `isLineBroken` carries the verdict on that failure from `ask` to `startFailed`, which
 * drops the connection only when the line itself seems at fault.
 */
import { z } from "zod";
import type { DaemonConnection } from "../connection/daemon-connection.ts";
import { DaemonRpcError } from "../errors.ts";
import type { MessageOf, OutgoingRequest, PayloadOf, ResponseType } from "../message-types.ts";
import type { Requests } from "../requests/requests.ts";
import type { ConnectionSubscriptions } from "./connection-subscriptions.ts";
import type { ObservedSubscription } from "./observed-subscription.ts";

export interface ObserveOptions {
  /** Used again for every start. */
  requestId?: string | undefined;
  /** For each start, in ms; 60000 when left out. */
  timeout?: number | undefined;
  /** Releases the subscription. */
  signal?: AbortSignal | undefined;
}

/** The answers that can open a subscription. */
type SnapshotType = {
  [Type in ResponseType]: MessageOf<Type> extends { payload: { subscriptionId?: string | undefined } } ? Type : never;
}[ResponseType];

interface ObserveParts {
  connection: DaemonConnection;
  requests: Requests;
  subscriptions: ConnectionSubscriptions;
}

export type Observe = ReturnType<typeof createObserve>;

export function createObserve({ connection, requests, subscriptions }: ObserveParts) {
  /** Opens a subscription with a request whose answer is its first snapshot. What goes wrong reaches the subscription. */
  return function observe<Type extends SnapshotType>(
    responseType: Type,
    request: OutgoingRequest,
    { signal, ...options }: ObserveOptions = {},
  ): ObservedSubscription<PayloadOf<Type>> {
    let isLineBroken = false;

    async function ask(message: OutgoingRequest, deliver: (payload: PayloadOf<Type>) => void): Promise<void> {
      isLineBroken = false;
      const selectPayload = (payload: PayloadOf<Type>) => {
        // Only a text counts as a refusal, so an accepted answer with `error: null` goes on to
        // `deliver`. Throwing here keeps a refused payload from being taken as a snapshot.
        if ("error" in payload && typeof payload.error === "string") {
          throw new DaemonRpcError({ requestId: "", requestType: message.type, error: payload.error });
        }
        deliver(payload);
        return true;
      };
      try {
        await requests.sendCorrelatedSessionRequest({ ...options, message, responseType, selectPayload });
      } catch (error) {
        const isRefusal = error instanceof DaemonRpcError || error instanceof z.ZodError;
        // A refusal or a schema error means that an answer did arrive, so the line stays. Other
        // errors count against it, but only while a transport is ready: without one there is
        // nothing left to drop.
        isLineBroken = !isRefusal && connection.readyTransport !== null;
        throw error;
      }
    }

    return subscriptions.observeRequest(request, ask, {
      signal,
      startFailed() {
        if (isLineBroken) connection.drop("Subscription request failed");
      },
    });
  };
}
