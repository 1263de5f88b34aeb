import type { SessionOutboundMessage } from "../protocol/session-messages.ts";
import type { DaemonClientLogger } from "./client-log.ts";
import type { DaemonConnection } from "./connection/daemon-connection.ts";
import type { MessageListeners } from "./inbound/message-listeners.ts";
import type { Requests } from "./requests/requests.ts";
import type { ConnectionSubscriptions } from "./subscriptions/connection-subscriptions.ts";

/** What the client's operations and collaborators are made of. */
export interface ClientCore {
  requests: Requests;
  subscriptions: ConnectionSubscriptions;
  messages: MessageListeners;
  /** `serverInfo` says what the daemon can do, `readyTransport` whether this is still the same connection. */
  connection: DaemonConnection;
  logger: DaemonClientLogger;
  /** Provider snapshots are handed on as they came: neither fetched nor expanded. */
  keepsWireSnapshots: boolean;
  /** Takes a message that was made on this side as if the daemon had sent it. */
  handleSessionMessage(message: SessionOutboundMessage): void;
  /** The same for one that has been normalised and is complete. */
  deliverSessionMessage(message: SessionOutboundMessage): void;
}
