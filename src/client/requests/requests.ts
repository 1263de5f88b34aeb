import { newId } from "../../base/random.ts";
import { wrapSessionMessage } from "../../protocol/frames.ts";
import {
  SessionInboundMessageSchema,
  type SessionInboundMessage,
  type SessionOutboundMessage,
} from "../../protocol/session-messages.ts";
import type { DaemonConnection } from "../connection/daemon-connection.ts";
import { asError, DaemonConnectionError, DaemonRpcError, RequestNotSentError } from "../errors.ts";
import type {
  AnsweredType,
  AnswerTo,
  OutgoingMessage,
  OutgoingRequest,
  PayloadOf,
  RequestOf,
  ResponseType,
} from "../message-types.ts";
import { LinePace } from "./line-pace.ts";
import { LongMessages } from "./long-messages.ts";
import { SendQueue } from "./send-queue.ts";
import { Waiters, type WaiterPredicate } from "./waiters.ts";

const REQUEST_TIMEOUT_MS = 60_000;
const LONG_MESSAGE_STAGE = 32_768;

export interface RequestOptions {
  requestId?: string | undefined;
  /** How long to wait for the answer, in ms; 60000 when left out, 0 for as long as the connection lasts. */
  timeout?: number | undefined;
}

interface CorrelatedRequest<Type extends ResponseType, Result> extends RequestOptions {
  message: OutgoingRequest;
  responseType: Type;
  /** Makes the result of the payload; null waits for another answer. */
  selectPayload?: ((payload: PayloadOf<Type>) => Result | null) | undefined;
}

/** A request in the form that the connected daemon understands. */
export interface PreparedRequest {
  message: SessionInboundMessage;
  /** Shows a message that names the request as the answer that the request waits for. */
  receive(message: SessionOutboundMessage): SessionOutboundMessage;
  /** Runs when the wait is over. Never rejects. */
  finish(): Promise<void> | void;
}

interface RequestsOptions {
  connection: DaemonConnection;
  prepareRequest(message: SessionInboundMessage): PreparedRequest;
  suppressSendErrors: boolean;
}

/**
 * Sends session messages and matches the answers. Every message is checked before it is sent, and one that breaks its
 * schema fails the call. Nothing is sent twice: a request whose connection goes fails with `DaemonConnectionError`, and
 * with `RequestNotSentError` when it had not gone out yet.
 */
export class Requests extends Waiters {
  readonly #options: RequestsOptions;
  readonly #queue = new SendQueue();
  readonly #longMessages: LongMessages;

  constructor(options: RequestsOptions) {
    super();
    this.#options = options;
    this.#longMessages = new LongMessages({
      connection: options.connection,
      pace: this.createPace(LONG_MESSAGE_STAGE),
      onProgress: (requestId) => this.prolongWaitersForRequestId(requestId),
      onError: (requestId, error) => this.rejectWaitersForRequestId(requestId, error),
    });
  }

  /**
   * For sending something long without filling the line. The first stage has so many bytes, the next as many as the
   * line can take.
   */
  createPace(stageSize: number): LinePace {
    const ask = () => this.sendCorrelatedSessionRequest({ message: { type: "ping" }, responseType: "pong" });
    return new LinePace({ meter: this.#options.connection.meter, ask, stageSize });
  }

  createRequestId(requestId?: string): string {
    return requestId ?? newId();
  }

  /** Sends a request and gives its answer's payload. Fails with `DaemonRpcError` when the daemon answers "rpc_error". */
  async sendCorrelatedSessionRequest<Type extends ResponseType, Result = PayloadOf<Type>>({
    message,
    responseType,
    timeout,
    selectPayload = (payload) => payload as Result,
    ...options
  }: CorrelatedRequest<Type, Result>): Promise<Result> {
    const requestId = this.createRequestId(options.requestId);
    return this.sendRequest({
      requestId,
      message: { ...message, requestId },
      timeout,
      select(received) {
        if (received.type !== responseType) return null;
        const payload = received.payload as PayloadOf<Type>;
        return "requestId" in payload && payload.requestId === requestId ? selectPayload(payload) : null;
      },
    });
  }

  /** The same for a request whose answer is named after it. */
  async sendNamespacedCorrelatedSessionRequest<Type extends AnsweredType>({
    message,
    ...options
  }: { message: { type: Type } & RequestOf<Type> } & RequestOptions): Promise<PayloadOf<AnswerTo<Type>>> {
    const { type } = message;
    const responseType = type.endsWith("request") ? type.replace(/request$/, "response") : `${type}/response`;
    return this.sendCorrelatedSessionRequest<AnswerTo<Type>>({
      ...options,
      message,
      responseType: responseType as AnswerTo<Type>,
    });
  }

  /**
   * For a request that is answered in a way of its own: gives the first result of `select` that is not null. It is
   * shown the messages that name the request in their payload.
   */
  async sendRequest<Result>({
    requestId,
    message,
    timeout = REQUEST_TIMEOUT_MS,
    select,
  }: {
    requestId: string;
    message: OutgoingMessage;
    timeout?: number | undefined;
    select: WaiterPredicate<Result>;
  }): Promise<Result> {
    let prepared = unprepared(SessionInboundMessageSchema.parse(message));
    // Waits before it sends: the answer may come while sending.
    const wait = this.waitForWithCancel(
      (received) => {
        if (received.type === "rpc_error" && received.payload.requestId === requestId) {
          throw new DaemonRpcError(received.payload);
        }
        return select(prepared.receive(received));
      },
      timeout,
      { requestId },
    );
    try {
      await this.whenConnected(() => {
        prepared = this.#options.prepareRequest(prepared.message);
        this.#write(prepared.message);
      });
    } catch (error) {
      wait.cancel(asError(error));
      throw error instanceof DaemonConnectionError ? new RequestNotSentError(error.message, error.code) : error;
    }
    try {
      return await wait.promise;
    } finally {
      await prepared.finish();
    }
  }

  /** Sends a message that has no answer. While not connected it throws, or drops it on a client that suppresses that. */
  sendSessionMessage(message: OutgoingMessage): void {
    if (!this.canSend()) return;
    const valid = SessionInboundMessageSchema.parse(message);
    this.#sendOrSuppress(() => this.#write(valid));
  }

  sendBinaryFrame(frame: Uint8Array): void {
    if (this.canSend()) this.#sendOrSuppress(() => this.#options.connection.sendBinaryFrame(frame));
  }

  /** As `sendSessionMessage`, but it throws on every client. */
  sendSessionMessageStrict(message: OutgoingMessage): void {
    if (!this.#options.connection.readyTransport) throw new RequestNotSentError("Transport not connected");
    this.#write(SessionInboundMessageSchema.parse(message));
  }

  /** Sends a message now or, while connecting, once that is done, and says when it has gone out. */
  async sendSessionMessageOrThrow(message: OutgoingMessage): Promise<void> {
    const valid = SessionInboundMessageSchema.parse(message);
    return this.whenConnected(() => this.#write(valid));
  }

  /** Runs `send` now or, while connecting, once that is done. Fails when there is no connection to hope for. */
  async whenConnected(send: () => void): Promise<void> {
    const { readyTransport, state } = this.#options.connection;
    if (readyTransport) return send();
    if (state.status === "connecting") return this.#queue.add(send);
    throw new RequestNotSentError(this.#notConnected());
  }

  flushPendingSendQueue(): void {
    this.#queue.flush(() => this.#options.connection.readyTransport !== null);
  }

  /** Fails all requests that wait for an answer, or to be sent. */
  rejectAll(error: Error): void {
    this.clearWaiters(error);
    this.#queue.reject(error);
    this.#longMessages.clear();
  }

  /** Whether there is a line to send on. Without one it throws, unless the client suppresses that. */
  canSend(): boolean {
    const { connection, suppressSendErrors } = this.#options;
    if (!connection.readyTransport && !suppressSendErrors) throw new Error(this.#notConnected());
    return connection.readyTransport !== null;
  }

  #sendOrSuppress(send: () => void): void {
    try {
      send();
    } catch (error) {
      if (!this.#options.suppressSendErrors) throw error;
    }
  }

  #write(message: SessionInboundMessage): void {
    const frame = JSON.stringify(wrapSessionMessage(message));
    if (!this.#longMessages.take(message, frame)) this.#options.connection.sendText("session", message.type, frame);
  }

  #notConnected(): string {
    return `Transport not connected (status: ${this.#options.connection.state.status})`;
  }
}

/** For a request that need not be put into an older daemon's form. */
export function unprepared(message: SessionInboundMessage): PreparedRequest {
  return { message, receive: (received) => received, finish: () => {} };
}
