/*
 * Answers the requests of one connected client and holds what belongs to its connection: file
 * transfers, subscriptions and terminal slots. A message goes to the handler registered for its
 * type, which works through a context made for that request; its result is sent as the response,
 * and an error becomes an rpc_error. Subscriptions that a handler opens begin only after the
 * answer, and are released if the request fails. Once the client is gone, end must be called to
 * let go of the rest.
 */
import type { Readable } from "node:stream";
import { toErrorMessage } from "../../src/base/error-message.ts";
import { newId } from "../../src/base/random.ts";
import {
  SessionEventSubscriptionSchema,
  type SessionEventSubscription,
} from "../../src/protocol/connection-messages.ts";
import type { WSHelloMessage } from "../../src/protocol/frames.ts";
import type { ServerFeature } from "../../src/protocol/server-info.ts";
import type { SessionInboundMessage } from "../../src/protocol/session-messages.ts";
import { CLIENT_CAPS } from "../../src/protocol/wire/client-capabilities.ts";
import { FileTransfers, type SendBytes } from "./file-transfers.ts";
import type { Follow, RequestContext } from "./message-family.ts";
import { listFeatures, type SessionHost } from "./session-host.ts";
import { Subscriptions, type Subscription } from "./subscriptions.ts";

export interface AnyMessage {
  type: string;
  payload?: object;
}

export interface ClientLine {
  /** Its client runs on this very machine. */
  isHere: boolean;
  send(message: AnyMessage): void;
  sendBytes: SendBytes;
  whenRead(call: () => void): void;
}

/** The compiler can't see that a message's type leads to the handler of just that message. */
type AnyHandler = (message: SessionInboundMessage, request: RequestContext) => Promise<object | undefined>;

/** Carries out what one client asks for, and keeps what it is told of, until it goes away. */
export class ClientRequests {
  readonly files: FileTransfers;
  readonly #host: SessionHost;
  readonly #client: WSHelloMessage;
  readonly #line: ClientLine;
  readonly #subscriptions: Subscriptions;
  /**
   * One set for the whole connection: every request's context gets this same object, so what one
   * handler puts in is there for the next.
   */
  readonly #terminalSlots = new Set<number>();
  readonly #ownsSubscriptions: boolean;

  constructor(host: SessionHost, client: WSHelloMessage, line: ClientLine) {
    this.#host = host;
    this.#client = client;
    this.#line = line;
    this.files = new FileTransfers(host, line.sendBytes);
    // News without a type is a binary frame and goes out as bytes. Messages first pass the
    // losePush fault, which can hold them back.
    this.#subscriptions = new Subscriptions((news) => {
      if (!("type" in news)) line.sendBytes(news);
      else if (!host.faults.losePush?.(news)) line.send(news);
    });
    const features = listFeatures(host);
    // Takes both sides: the host has to list the feature and the client has to declare it in its
    // hello.
    this.#ownsSubscriptions =
      features.includes("ownedSubscriptions") && client.capabilities?.[CLIENT_CAPS.ownedSubscriptions] === true;
    // Where the host doesn't offer explicit subscriptions, a client can't be expected to ask, so
    // all events are followed from the start.
    if (!features.includes("explicitEventSubscriptions")) {
      this.#subscriptions.open("events", this.#followEvents(SessionEventSubscriptionSchema.options)).begin();
    }
    // The same goes for each broadcast whose feature the host doesn't list.
    for (const [feature, follow] of Object.entries(host.messages.broadcasts)) {
      if (!features.includes(feature as ServerFeature)) this.#subscriptions.open(feature, follow(host.world)).begin();
    }
  }

  async handle(message: SessionInboundMessage): Promise<void> {
    const { faults, messages } = this.#host;
    const requestId = "requestId" in message ? message.requestId : undefined;
    // Registered before anything is awaited, since frames of the file may follow right behind the
    // request, and receive drops those whose id it doesn't know.
    const upload = message.type === "file.upload.request" ? this.files.expect(message.requestId) : undefined;
    const opened: Subscription[] = [];
    try {
      const handler = messages.handlers[message.type] as AnyHandler | undefined;
      if (!handler) throw new Error("This host can't do that yet.");
      await faults.beforeRequest?.(message);
      const payload = await handler(message, this.#contextOf(requestId, opened, upload));
      await faults.beforeAnswer?.(message);
      if (payload) this.#line.send({ type: responseTypeOf(message.type), payload: { requestId, ...payload } });
      // Only after the answer, so that the client has the response before what begin sets going.
      for (const subscription of opened) subscription.begin();
    } catch (error) {
      // A failed request leaves none of its subscriptions behind, as the client never got their
      // ids in an answer.
      for (const { id } of opened) this.#subscriptions.release(id);
      this.refuse(message.type, requestId, toErrorMessage(error));
    } finally {
      // Closing the stream also takes its entry out of the incoming files, whether or not the
      // handler read it to the end.
      upload?.destroy();
    }
  }

  refuse(requestType: string, requestId: string | undefined, error: string): void {
    // Without an id the client couldn't match the error to a request, so it is only logged.
    if (requestId === undefined) return console.warn(`[Session] ${requestType}: ${error}`);
    // Looks at own keys only, so a type such as "toString" counts as unknown, too.
    const code = Object.hasOwn(this.#host.messages.handlers, requestType) ? undefined : "unknown_schema";
    this.#line.send({ type: "rpc_error", payload: { requestId, requestType, error, code } });
  }

  end(): void {
    this.#host.world.presence.leave(this.#client);
    this.#subscriptions.end();
    this.files.end();
  }

  #contextOf(requestId: string | undefined, opened: Subscription[], upload: Readable | undefined): RequestContext {
    return {
      host: this.#host,
      world: this.#host.world,
      client: this.#client,
      isHere: this.#line.isHere,
      upload,
      send: (message) => this.#line.send(message),
      sendBytes: (frame) => this.#line.sendBytes(frame),
      whenRead: (call) => this.#line.whenRead(call),
      sendFile: (metadata, content) => this.files.send(requestId ?? "", metadata, content),
      subscribe: (follow, olderId) => {
        // Clients with owned subscriptions get a fresh id each time; for others the handler's
        // olderId stands.
        const subscription = this.#subscriptions.open(this.#ownsSubscriptions ? newId() : olderId, follow);
        opened.push(subscription);
        return subscription.id;
      },
      release: (subscriptionId) => this.#subscriptions.release(subscriptionId),
      terminalSlots: this.#terminalSlots,
      followEvents: (names) => this.#followEvents(names),
    };
  }

  #followEvents(names: readonly SessionEventSubscription[]): Follow {
    const { messages, world } = this.#host;
    return (push) => {
      // The set keeps a name given twice from being followed twice. A name without an event source
      // yields undefined, which the stop below skips.
      const stops = [...new Set(names)].map((name) => messages.events[name]?.(world, this.#client)(push));
      return () => stops.forEach((stop) => stop?.());
    };
  }
}

/** The type that answers a request, for all but the few that are answered in a way of their own. */
function responseTypeOf(requestType: string): string {
  // "file.upload.request" becomes "file.upload.response", and a type ending in "_request" ends in
  // "_response". A type with neither ending gets a suffix: "ping" would give "ping/response".
  const name = requestType.replace(/([._])request$/, "$1");
  return `${name}${name === requestType ? "/" : ""}response`;
}
