import type { Readable } from "node:stream";
import type { MessageType, PayloadOf } from "../../src/client/message-types.ts";
import type { BrowserAutomationExecuteRequest } from "../../src/protocol/browser-automation.ts";
import type { SessionEventSubscription } from "../../src/protocol/connection-messages.ts";
import type { WSHelloMessage } from "../../src/protocol/frames.ts";
import type { ServerFeature } from "../../src/protocol/server-info.ts";
import type { SessionInboundMessage, SessionOutboundMessage } from "../../src/protocol/session-messages.ts";
import type { FileTransferMetadata } from "../../src/protocol/wire/file-transfer-frame.ts";
import type { World } from "../world/world.ts";
import type { DaemonFacts } from "./daemon-facts.ts";

type RequestType = SessionInboundMessage["type"];

type ResponseTo<Type extends string> = Type extends `${infer Name}.request`
  ? `${Name}.response`
  : Type extends `${infer Name}_request`
    ? `${Name}_response`
    : `${Type}/response`;

type WithoutRequestId<Payload> = Payload extends unknown ? Omit<Payload, "requestId"> : never;
type Answer<Type extends string> =
  ResponseTo<Type> extends MessageType ? WithoutRequestId<PayloadOf<ResponseTo<Type>>> : never;

/** Carries out a request and gives back its answer's payload, or nothing when it has answered in a way of its own. */
export type Handler<Type extends RequestType> = (
  message: Extract<SessionInboundMessage, { type: Type }>,
  request: RequestContext,
) => Promise<Answer<Type> | undefined> | Answer<Type> | undefined;

export type PushMessage = Extract<SessionOutboundMessage, { payload: object }> | BrowserAutomationExecuteRequest;
export type Push = (news: PushMessage | Uint8Array) => void;
/** Tells of changes from now on, in messages or binary frames; gives back what ends it. */
export type Follow = (push: Push) => () => void;

export type FileContent = Iterable<Uint8Array> | AsyncIterable<Uint8Array>;

export interface RequestContext {
  host: DaemonFacts;
  world: World;
  client: WSHelloMessage;
  /** The client runs on this very machine. */
  isHere: boolean;
  send: (message: SessionOutboundMessage) => void;
  sendBytes: (frame: Uint8Array) => void;
  /** Calls back when the client has read all that was sent by now, or never will. */
  whenRead: (call: () => void) => void;
  /** Answers this request with a file, in binary frames. */
  sendFile: (metadata: FileTransferMetadata, content: FileContent) => Promise<void>;
  /** What comes along with "file.upload.request". Fails when the client goes away before its end. */
  upload: Readable | undefined;
  /**
   * Opens a subscription and gives its id, which belongs in the answer. Changes from now on reach the client right after
   * that answer: so subscribe first, and read the present state afterwards. With clients that leave the ids to
   * themselves the subscription goes by `olderId`, and replaces the one that had it.
   */
  subscribe: (follow: Follow, olderId: string) => string;
  release: (subscriptionId: string) => void;
  /** The numbers by which this client tells its terminals apart. */
  terminalSlots: Set<number>;
  followEvents: (names: readonly SessionEventSubscription[]) => Follow;
}

/** What the daemon makes of some messages that belong together. */
export interface MessageFamily {
  /** The flags of the server info that hold because of these handlers. */
  features?: readonly ServerFeature[];
  handlers: { [Type in RequestType]?: Handler<Type> };
  /** The events that clients can ask for by name. */
  events?: { [Name in SessionEventSubscription]?: (world: World, client: WSHelloMessage) => Follow };
  /** What a daemon tells everyone, unasked, that lacks the feature by which clients choose. */
  broadcasts?: { [Feature in ServerFeature]?: (world: World) => Follow };
}
