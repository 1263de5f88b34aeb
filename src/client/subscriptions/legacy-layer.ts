import type { ClientCapabilities } from "../../protocol/frames.ts";
import type { ServerInfoStatusPayload } from "../../protocol/server-info.ts";
import type { SessionInboundMessage, SessionOutboundMessage } from "../../protocol/session-messages.ts";
import type { OutgoingRequest } from "../message-types.ts";
import type { PreparedRequest } from "../requests/requests.ts";

/** Sends an observing request to the daemon and delivers its answer. */
export type AskForSubscription<Snapshot> = (
  request: OutgoingRequest,
  deliver: (payload: Snapshot) => void,
) => Promise<unknown>;

/** Plays the daemon's part in subscriptions, on one connection to a daemon that does not own them. */
export interface LegacyLayer {
  start<Snapshot>(
    request: OutgoingRequest,
    ask: AskForSubscription<Snapshot>,
    deliver: (payload: Snapshot) => void,
  ): Promise<unknown>;
  /** Ends a subscription and gives the message that says so to the daemon, if it has to know. */
  release(subscriptionId: string): OutgoingRequest | undefined;
  owns(message: SessionOutboundMessage): boolean;
  /** Delivers a copy for each subscription that the message belongs to, with that one's id. */
  receive(message: SessionOutboundMessage, deliver: (message: SessionOutboundMessage) => void): void;
  /** Runs before anyone sees the message. An answer that names no request has to get the request's id here. */
  normalize(message: SessionOutboundMessage): SessionOutboundMessage;
  prepareRequest(message: SessionInboundMessage): PreparedRequest;
}

export type CreateLegacyLayer = (options: {
  info: ServerInfoStatusPayload;
  /** Gives the message a request id and sends it; the answer is not awaited. */
  send(message: OutgoingRequest): Promise<void>;
  browserHost: ClientCapabilities["browser_host"];
}) => LegacyLayer;
