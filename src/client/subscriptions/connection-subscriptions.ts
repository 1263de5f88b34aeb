import { z } from "zod";
import type { ClientCapabilities } from "../../protocol/frames.ts";
import { hostSupportsFeature, type ServerInfoStatusPayload } from "../../protocol/server-info.ts";
import type { SessionInboundMessage, SessionOutboundMessage } from "../../protocol/session-messages.ts";
import { CLIENT_CAPS } from "../../protocol/wire/client-capabilities.ts";
import type { DaemonClientLogger } from "../client-log.ts";
import type { DaemonConnection } from "../connection/daemon-connection.ts";
import { DaemonRpcError } from "../errors.ts";
import type { MessageOf, OutgoingRequest, PayloadOf, ResponseType } from "../message-types.ts";
import { unprepared, type PreparedRequest, type Requests } from "../requests/requests.ts";
import { LegacySubscriptions } from "./legacy-subscriptions.ts";
import type { ObservedSubscription, SubscriptionSnapshot } from "./observed-subscription.ts";
import { OwnedSubscriptions } from "./owned-subscriptions.ts";

export interface ObserveOptions {
  /** Used again for every start. */
  requestId?: string | undefined;
  /** How long each start may take, in ms; 60000 when left out. */
  timeout?: number | undefined;
  /** Releases the subscription. */
  signal?: AbortSignal | undefined;
}

/** The answers that can open a subscription. */
type SnapshotType = {
  [Type in ResponseType]: MessageOf<Type> extends { payload: SubscriptionSnapshot } ? Type : never;
}[ResponseType];

interface ConnectionSubscriptionsOptions {
  connection: DaemonConnection;
  requests: Requests;
  logger: DaemonClientLogger;
}

/** Subscriptions by whichever way the connected daemon keeps them: its own, or the older one that is played here. */
export class ConnectionSubscriptions {
  readonly #options: ConnectionSubscriptionsOptions;
  readonly #owned: OwnedSubscriptions;
  #legacy: LegacySubscriptions | undefined;

  constructor(options: ConnectionSubscriptionsOptions) {
    this.#options = options;
    this.#owned = new OwnedSubscriptions({
      connected: () => options.requests.whenConnected(() => {}),
      release: (id) => this.#release(id),
      failed: (error) => options.logger.error({ err: error }, "Subscription failed"),
    });
  }

  /**
   * Opens a subscription with a request whose answer is the first snapshot, and gives it back at once: what goes wrong
   * reaches the subscription. One that the daemon refuses fails alone; one that it does not answer properly costs the
   * connection, since what the daemon would go on sending is not known.
   */
  observe<Type extends SnapshotType>(
    responseType: Type,
    request: OutgoingRequest,
    { signal, ...options }: ObserveOptions = {},
  ): ObservedSubscription<PayloadOf<Type>> {
    const { connection, requests } = this.#options;
    let isLineBroken = false;

    async function ask(message: OutgoingRequest, deliver: (payload: PayloadOf<Type>) => void): Promise<void> {
      const selectPayload = (payload: PayloadOf<Type>) => {
        if ("error" in payload && typeof payload.error === "string") {
          throw new DaemonRpcError({ requestId: payload.requestId, requestType: message.type, error: payload.error });
        }
        deliver(payload);
        return true;
      };
      const transport = connection.readyTransport;
      try {
        await requests.sendCorrelatedSessionRequest({ ...options, message, responseType, selectPayload });
      } catch (error) {
        const isRefusal = error instanceof DaemonRpcError || error instanceof z.ZodError;
        isLineBroken = !isRefusal && transport !== null && connection.readyTransport === transport;
        throw error;
      }
    }

    return this.#owned.observe<PayloadOf<Type>>({
      signal,
      start: (deliver) => {
        isLineBroken = false;
        return this.#legacy ? this.#legacy.start(request, ask, deliver) : ask(request, deliver);
      },
      startFailed() {
        if (isLineBroken) connection.drop("Subscription request failed");
      },
    });
  }

  /** A connection is ready: chooses the way for as long as it lasts, and starts every subscription on it. */
  restore(serverInfo: ServerInfoStatusPayload, capabilities: ClientCapabilities): void {
    const isOwned =
      hostSupportsFeature(serverInfo, "ownedSubscriptions") && capabilities[CLIENT_CAPS.ownedSubscriptions] === true;
    this.#legacy = isOwned ? undefined : this.#createLegacy(serverInfo, capabilities[CLIENT_CAPS.browserHost]);
    this.#owned.restore();
  }

  disconnected(): void {
    this.#owned.disconnected();
    this.#legacy = undefined;
  }

  close(reason: Error): void {
    this.#owned.close(reason);
  }

  /** Whether the message is for a subscription that is still held. */
  owns(message: SessionOutboundMessage): boolean {
    return this.#legacy ? this.#legacy.owns(message) : this.#owned.owns(message);
  }

  receive(message: SessionOutboundMessage): void {
    if (this.#legacy) this.#legacy.receive(message, (copy) => this.#owned.receive(copy));
    else this.#owned.receive(message);
  }

  normalize(message: SessionOutboundMessage): SessionOutboundMessage {
    return this.#legacy ? this.#legacy.normalize(message) : message;
  }

  prepareRequest(message: SessionInboundMessage): PreparedRequest {
    return this.#legacy ? this.#legacy.prepareRequest(message) : unprepared(message);
  }

  async #release(subscriptionId: string): Promise<void> {
    const { connection, requests } = this.#options;
    if (this.#legacy) {
      const message = this.#legacy.release(subscriptionId);
      if (message) await requests.sendSessionMessageOrThrow(message);
      return;
    }
    const transport = connection.readyTransport;
    if (!transport) return;
    try {
      await requests.sendNamespacedCorrelatedSessionRequest({
        message: { type: "subscription.release.request", subscriptionId },
      });
    } catch (error) {
      // The daemon may go on sending, unless the connection is gone already.
      if (connection.readyTransport === transport) connection.drop("Subscription release failed");
      throw error;
    }
  }

  #createLegacy(info: ServerInfoStatusPayload, browserHost: ClientCapabilities["browser_host"]): LegacySubscriptions {
    const { logger, requests } = this.#options;
    const legacy: LegacySubscriptions = new LegacySubscriptions({
      info,
      browserHost,
      tell: (message) => {
        if (this.#legacy !== legacy) return; // The connection is gone, and what was agreed on it.
        requests
          .sendSessionMessageOrThrow(message)
          .catch((error: unknown) => logger.error({ err: error }, "Subscription failed"));
      },
      answer: (message) => requests.resolveWaiters(message),
    });
    return legacy;
  }
}
