import type { ClientCapabilities } from "../../protocol/frames.ts";
import { hostSupportsFeature, type ServerInfoStatusPayload } from "../../protocol/server-info.ts";
import type { SessionInboundMessage, SessionOutboundMessage } from "../../protocol/session-messages.ts";
import { CLIENT_CAPS } from "../../protocol/wire/client-capabilities.ts";
import type { OutgoingRequest } from "../message-types.ts";
import { unprepared, type PreparedRequest } from "../requests/requests.ts";
import { DEFAULT_CLIENT_CAPABILITIES } from "./client-capabilities.ts";
import type { AskForSubscription, CreateLegacyLayer, LegacyLayer } from "./legacy-layer.ts";
import type { ObservedSubscription } from "./observed-subscription.ts";
import type { SubscriptionHooks } from "./owned-subscription.ts";
import { OwnedSubscriptions, type ObserveOptions } from "./owned-subscriptions.ts";

interface ConnectionSubscriptionsHooks extends SubscriptionHooks {
  /** Gives the message a request id and sends it; the answer is not awaited. */
  send(message: OutgoingRequest): Promise<void>;
  createLegacyLayer?: CreateLegacyLayer | undefined;
}

/** Subscriptions by whichever way the connected daemon keeps them: its own, or the older one that is played here. */
export class ConnectionSubscriptions extends OwnedSubscriptions {
  readonly #connection: ConnectionSubscriptionsHooks;
  #legacy: LegacyLayer | undefined;

  constructor(connection: ConnectionSubscriptionsHooks) {
    super({ ...connection, release: (id) => this.#release(id) });
    this.#connection = connection;
  }

  observeRequest<Snapshot extends { subscriptionId?: string | undefined }>(
    request: OutgoingRequest,
    ask: AskForSubscription<Snapshot>,
    options: ObserveOptions,
  ): ObservedSubscription<Snapshot> {
    return this.observe<Snapshot>(
      (deliver) => (this.#legacy ? this.#legacy.start(request, ask, deliver) : ask(request, deliver)),
      options,
    );
  }

  /** A connection is ready: chooses the way for as long as it lasts, and starts every subscription on it. */
  override restore(serverInfo?: ServerInfoStatusPayload, capabilities = DEFAULT_CLIENT_CAPABILITIES): void {
    if (serverInfo) this.#legacy = this.#chooseLayer(serverInfo, capabilities);
    super.restore();
  }

  override disconnected(): void {
    super.disconnected();
    this.#legacy = undefined;
  }

  override owns(message: SessionOutboundMessage): boolean {
    return this.#legacy ? this.#legacy.owns(message) : super.owns(message);
  }

  override receive(message: SessionOutboundMessage): void {
    if (this.#legacy) this.#legacy.receive(message, (copy) => super.receive(copy));
    else super.receive(message);
  }

  normalize(message: SessionOutboundMessage): SessionOutboundMessage {
    return this.#legacy ? this.#legacy.normalize(message) : message;
  }

  prepareRequest(message: SessionInboundMessage): PreparedRequest {
    return this.#legacy ? this.#legacy.prepareRequest(message) : unprepared(message);
  }

  #chooseLayer(info: ServerInfoStatusPayload, capabilities: ClientCapabilities): LegacyLayer | undefined {
    const isOwned = capabilities[CLIENT_CAPS.ownedSubscriptions] === true;
    if (isOwned && hostSupportsFeature(info, "ownedSubscriptions")) return undefined;
    const { createLegacyLayer, send } = this.#connection;
    return createLegacyLayer?.({ info, send, browserHost: capabilities[CLIENT_CAPS.browserHost] });
  }

  async #release(subscriptionId: string): Promise<void> {
    if (!this.#legacy) return this.#connection.release(subscriptionId);
    const message = this.#legacy.release(subscriptionId);
    if (message) await this.#connection.send(message);
  }
}
