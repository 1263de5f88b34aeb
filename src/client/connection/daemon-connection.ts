/*
 * Keeps one line to the daemon alive across losses. An attempt fetches the credential, opens a
 * transport and says hello once it is open; the connection counts as made when the owner, who gets
 * the raw data through `handlers.message`, hands the server info back to `receiveServerInfo`.
 * Timeouts, errors, closes and failed attempts meet in `#scheduleReconnect`, which reports the
 * loss and then either arms a retry or fails the waiting `connect`. One promise serves those who
 * wait, through as many retries as it takes. Handlers and listeners run synchronously and may call
 * back in, so several steps check the state again after them.
 */
import { createDeferred, type Deferred } from "../../base/deferred.ts";
import { Listeners } from "../../base/listeners.ts";
import type { ClientCapabilities, WSHelloMessage, WSHelloRejectedMessage } from "../../protocol/frames.ts";
import type { ServerInfoStatusPayload } from "../../protocol/server-info.ts";
import type { DaemonClientLogger } from "../client-log.ts";
import type { ClientTrace } from "../client-trace.ts";
import type { DaemonClientConfig } from "../daemon-client-config.ts";
import { asError, DaemonAuthenticationError, DaemonConnectionError, type DaemonAuthFailureReason } from "../errors.ts";
import {
  describeTransportClose,
  describeTransportError,
  UNKNOWN_TRANSPORT_ERROR,
  type DaemonTransport,
} from "../transport/daemon-transport.ts";
import { authFailureFromLegacyClose, chooseConnectionAuth } from "./connection-auth.ts";
import type { DaemonConnectionState } from "./connection-state.ts";
import { LineMeter } from "./line-meter.ts";
import { isOpenToRelay, openTransport } from "./open-transport.ts";
import { logTransition, type ConnectionIdentity, type TransitionMeta } from "./transition-log.ts";

/** What the rest of the client does at the turns of the connection. */
export interface ConnectionHandlers {
  /**
   * Gets the data as the transport delivers it. The receiver must pass a server info or a
   * rejection back to the connection, or the attempt ends in the connect timeout.
   */
  message(data: unknown): void;
  /** The daemon has introduced itself. Runs before `connect` resolves. */
  ready(serverInfo: ServerInfoStatusPayload): void;
  /** What was agreed on this line, such as subscription ids, holds no longer. May come twice for one line. */
  interrupted(): void;
  /** Pending requests fail with this. */
  lost(error: DaemonConnectionError): void;
  /**
   * Runs once, after the transport is gone and before listeners hear "disposed".
   */
  closed(): void;
  /**
   * Must settle in the end: a rejection counts as a dead line, and while the promise is pending no
   * further verification of that line starts.
   */
  ping(timeoutMs: number): Promise<unknown>;
}

/**
 * What a connection needs from its owner; `config` is read anew at each attempt.
 */
export interface ConnectionOptions {
  config: DaemonClientConfig;
  capabilities: ClientCapabilities;
  identity: ConnectionIdentity;
  logger: DaemonClientLogger;
  trace: ClientTrace;
  handlers: ConnectionHandlers;
}

/**
 * Serves as `lastError` and as the reason in the state, and goes before whatever text the close
 * carries.
 */
const rejectionTexts: Record<WSHelloRejectedMessage["reason"], string> = {
  password_required: "Password required",
  incorrect_password: "Incorrect password",
  incompatible_protocol: "Incompatible protocol version",
};

/** The line to the daemon and its state: opens it, says hello, notices its loss and opens the next one. */
export class DaemonConnection {
  /**
   * One meter for the whole life of the connection, across its transports.
   */
  readonly meter = new LineMeter();
  readonly #options: ConnectionOptions;
  readonly #listeners: Listeners<DaemonConnectionState>;
  #state: DaemonConnectionState = { status: "idle" };
  /** The states that the listeners have yet to hear of, in order. They are being told of the first. */
  readonly #untoldStates: DaemonConnectionState[] = [];
  /**
   * Being set does not mean usable: after a loss the failed transport stays here. Use
   * `readyTransport` to ask whether messages can go out.
   */
  #transport: DaemonTransport | null = null;
  /**
   * Detaches the handlers of the current transport; belongs to `#transport` and is emptied with
   * it.
   */
  #stopListening: (() => void)[] = [];
  #serverInfo: ServerInfoStatusPayload | null = null;
  /**
   * Outlasts the loss and is cleared when the next line opens.
   */
  #lastError: string | null = null;
  /** Why the daemon refused the last hello. */
  #rejection: WSHelloRejectedMessage["reason"] | null = null;

  #closed = false;
  /**
   * Shared by the callers of `connect` and kept through retries; null when nobody waits.
   */
  #pendingConnect: Deferred<void> | null = null;
  /** True while an attempt waits for its credentials and there is no new transport yet. */
  #attempting = false;
  /**
   * Also switched off from within, after an authentication failure or when credentials would go
   * openly to a relay.
   */
  #reconnectEnabled: boolean;
  /**
   * Retries scheduled since the last server info. It sets both the next delay and the `attempt`
   * that listeners see.
   */
  #reconnectAttempt = 0;
  #reconnectTimer: ReturnType<typeof setTimeout> | undefined;
  #connectTimer: ReturnType<typeof setTimeout> | undefined;
  #unknownErrorTimer: ReturnType<typeof setTimeout> | undefined;
  /**
   * The line that a verification ping is under way for, so that there is one at a time for a line.
   */
  #verifying: DaemonTransport | null = null;

  constructor(options: ConnectionOptions) {
    this.#options = options;
    this.#listeners = new Listeners((error) => options.logger.error({ err: error }, "Connection listener failed"));
    // Retries are on unless the configuration says `false` outright.
    this.#reconnectEnabled = options.config.reconnect?.enabled !== false;
  }

  get state(): DaemonConnectionState {
    return this.#state;
  }

  get serverInfo(): ServerInfoStatusPayload | null {
    return this.#serverInfo;
  }

  get lastError(): string | null {
    return this.#lastError;
  }

  /**
   * An incompatible protocol is left out on purpose: a null here is what lets the retries go on.
   */
  get authFailure(): DaemonAuthFailureReason | null {
    return this.#rejection === "incompatible_protocol" ? null : this.#rejection;
  }

  get isIncompatible(): boolean {
    return this.#rejection === "incompatible_protocol";
  }

  get transport(): DaemonTransport | null {
    return this.#transport;
  }

  /** The line, when messages can be sent on it. Another object means another connection. */
  get readyTransport(): DaemonTransport | null {
    return this.#state.status === "connected" ? this.#transport : null;
  }

  subscribe(listener: (state: DaemonConnectionState) => void): () => void {
    const unsubscribe = this.#listeners.add(listener);
    listener(this.#state);
    return unsubscribe;
  }

  /**
   * Not an async method, so that callers who wait get the identical promise.
   */
  connect(): Promise<void> {
    if (this.#closed) return Promise.reject(new Error("Daemon client is disposed"));
    if (this.readyTransport) return Promise.resolve();
    if (this.#pendingConnect) return this.#pendingConnect.promise;
    // Must be set before the attempt starts: without a credential to await, the attempt can fail
    // synchronously and has to find the promise it rejects. By then the field may be null again,
    // hence the local `promise`.
    const { promise } = (this.#pendingConnect = createDeferred());
    void this.#attemptConnect();
    return promise;
  }

  /**
   * Unlike `connect`, it does not wait for a scheduled retry: if someone already waits, the
   * attempt starts now. One that is under way is left alone.
   */
  ensureConnected({ verify = false } = {}): void {
    if (this.#closed) return;
    if (this.readyTransport) {
      if (verify) this.verifyConnection();
    } else if (this.#pendingConnect) {
      void this.#attemptConnect();
    } else {
      void this.connect();
    }
  }

  verifyConnection(): void {
    const transport = this.readyTransport;
    if (!transport || this.#verifying === transport) return;
    this.#verifying = transport;
    const done = () => {
      // Another line may be under verification by now; its mark must stay.
      if (this.#verifying === transport) this.#verifying = null;
    };
    this.#options.handlers.ping(3000).then(done, (error: unknown) => {
      done();
      // The ping also fails when its line is lost. Then a newer line may be in place, and dropping
      // that would be wrong.
      if (this.readyTransport !== transport) return;
      const meta = { event: "CONNECTION_VERIFICATION_FAILED", reasonCode: "liveness_timeout" };
      this.drop("Connection verification failed", { ...meta, reason: asError(error).message });
      // `drop` has only scheduled a retry, or none if retries are off; this connects at once in
      // either case.
      this.ensureConnected();
    });
  }

  /**
   * Turning it off also cancels a retry that is scheduled, and a `connect` that waits for this retry. Turning it on
   * while disconnected schedules a retry.
   */
  setReconnectEnabled(enabled: boolean): void {
    if (enabled === this.#reconnectEnabled) return;
    this.#reconnectEnabled = enabled;
    // In the other states the new value is read at the next loss, and a running attempt reads it
    // when it fails.
    if (this.#state.status !== "disconnected" || this.#attempting) return;
    clearTimeout(this.#reconnectTimer);
    if (enabled) this.#armReconnectTimer();
    else this.#abandonConnect();
  }

  close(): void {
    if (this.#closed) return;
    // Set first, because the handlers and listeners called below may try to connect or report a
    // loss, and both stop at this flag.
    this.#closed = true;
    this.#settleConnect(new Error("Daemon client is closed"));
    clearTimeout(this.#reconnectTimer);
    this.#disposeTransport(1000, "Client closed");
    this.#options.handlers.closed();
    this.#serverInfo = null;
    const meta = { event: "DISPOSE", reason: "Client closed", reasonCode: "disposed" };
    this.#setState({ status: "disposed" }, meta);
  }

  receiveServerInfo(serverInfo: ServerInfoStatusPayload): void {
    this.#serverInfo = serverInfo;
    // Server info on a line that is already connected only replaces the stored one.
    if (this.#state.status !== "connecting") return;
    clearTimeout(this.#connectTimer);
    // Reset here and not when the line opens, so a daemon that accepts lines but stays silent is
    // still retried at growing intervals.
    this.#reconnectAttempt = 0;
    this.#setState({ status: "connected" }, { event: "HELLO_SERVER_INFO" });
    if (!this.readyTransport) return; // A listener closed the client.
    this.#options.handlers.ready(serverInfo);
    this.#settleConnect();
  }

  /** Only takes note: the daemon closes the line next. */
  receiveRejection(reason: WSHelloRejectedMessage["reason"]): void {
    this.#lastError = rejectionTexts[reason];
    this.#rejection = reason;
  }

  sendJsonMessage(envelopeType: string, messageType: string, frame: { type: string }): void {
    this.sendText(envelopeType, messageType, JSON.stringify(frame));
  }

  /**
   * For text that is already serialized. Throws if there is no transport.
   */
  sendText(envelopeType: string, messageType: string, text: string): void {
    this.#options.trace.traceInstant("ruvak.ws.message.outbound", { envelopeType, messageType });
    this.#sendTransportFrame(text);
  }

  sendBinaryFrame(frame: Uint8Array): void {
    const type = { envelopeType: "binary", messageType: "binary" };
    this.#options.trace.traceInstant("ruvak.ws.message.outbound", type);
    this.#sendTransportFrame(frame);
  }

  #sendTransportFrame(frame: string | Uint8Array): void {
    // Does not ask for the state "connected", because the hello has to go out while still
    // connecting.
    if (!this.#transport) throw new DaemonConnectionError("Transport not connected");
    const { trace } = this.#options;
    const kind = typeof frame === "string" ? "text" : "binary";
    const traced = trace.beginTraceSection("ruvak.ws.frame.outbound", { kind, size: String(frame.length) });
    // Counts characters for text and bytes for binary, before the send, so a frame whose send
    // throws is counted too.
    this.meter.count(frame.length);
    try {
      this.#transport.send(frame);
    } finally {
      trace.endTraceSection(traced);
    }
  }

  /** Gives the line up and goes the way of every loss. */
  drop(closeReason: string, meta: TransitionMeta = { reason: closeReason }): void {
    // Comes first because it detaches the handlers: the close it causes is then not taken for a
    // second loss.
    this.#disposeTransport(1001, closeReason);
    this.#scheduleReconnect(meta);
  }

  /** Never rejects: what goes wrong is a loss like any other. */
  async #attemptConnect(): Promise<void> {
    const { status } = this.#state;
    // `#attempting` is needed besides the state, which stays "idle" or "disconnected" while the
    // credential is awaited.
    if (this.#closed || this.#attempting || status === "connecting" || status === "connected") return;
    this.#attempting = true;
    this.#rejection = null;
    try {
      const { config } = this.#options;
      const credential = config.localCredential?.();
      // Without a promise to wait for, the state is "connecting" when `connect` returns, and requests can queue.
      const token = credential && typeof credential === "object" ? await credential : credential;
      // The client may have been closed during the wait.
      if (!this.#closed) this.#openTransport(token ?? undefined);
    } catch (error) {
      const failure = error instanceof Error ? error : new Error("Failed to connect");
      const reason = failure.message;
      // Fails `connect` right away with the original error, while retries continue in the
      // background. It has to precede the next call, which with retries off would reject with a
      // new error of its own.
      this.#settleConnect(failure);
      this.#scheduleReconnect({ reason, event: "CONNECT_FAILED", reasonCode: "connect_failed" });
    } finally {
      // Still true while the catch block tells of the loss. A listener that connects at that
      // moment opens nothing and waits for the retry; without retries, it is rejected.
      this.#attempting = false;
    }
  }

  #openTransport(token: string | undefined): void {
    const { config, logger } = this.#options;
    clearTimeout(this.#reconnectTimer);
    const auth = chooseConnectionAuth(config, token);
    // This is where a transport that failed earlier finally gets closed.
    this.#disposeTransport(1001, "Reconnecting");
    if (auth.helloAuth && isOpenToRelay(config)) {
      // The same configuration would fail again, so the loss that this throw leads to schedules no
      // retry.
      this.#reconnectEnabled = false;
      throw new Error("Relay credentials require E2EE");
    }
    const transport = openTransport(config, auth, logger);
    this.#transport = transport;
    this.#serverInfo = null;
    this.#setState({ status: "connecting", attempt: this.#reconnectAttempt }, { event: "CONNECT_REQUEST" });
    if (this.#transport !== transport) return; // A listener closed the client.

    // Covers everything up to the server info, not just the opening. A configured 0 becomes 1 ms.
    this.#connectTimer = setTimeout(
      () => {
        const reason = "Connection timed out";
        this.drop(reason, { reason, event: "CONNECT_TIMEOUT", reasonCode: "connect_timeout" });
      },
      Math.max(1, config.connectTimeoutMs ?? 15_000),
    );
    this.#stopListening = [
      transport.onOpen(() => this.#sendHello(auth.helloAuth)),
      transport.onClose((event) => this.#receiveClose(describeTransportClose(event))),
      transport.onError((event) => this.#receiveError(describeTransportError(event))),
      transport.onMessage((data) => this.#options.handlers.message(data)),
    ];
  }

  #sendHello(auth: WSHelloMessage["auth"]): void {
    // The line opened after all, so an earlier error without words no longer counts as a loss.
    clearTimeout(this.#unknownErrorTimer);
    this.#lastError = null;
    const { config, capabilities } = this.#options;
    const hello: WSHelloMessage = {
      type: "hello",
      clientId: config.clientId,
      clientType: config.clientType ?? "cli",
      protocolVersion: 1,
      ...(auth && { auth }),
      capabilities,
      ...(config.appVersion && { appVersion: config.appVersion }),
    };
    try {
      this.sendJsonMessage("hello", "hello", hello);
    } catch (error) {
      const reason = error instanceof Error ? error.message : "Failed to send hello message";
      this.#scheduleReconnect({ reason, event: "HELLO_SEND_FAILED", reasonCode: "transport_error" });
    }
  }

  #receiveClose(description: string): void {
    clearTimeout(this.#unknownErrorTimer);
    // A reason received in a rejection frame is kept; the text of the close is a fallback.
    this.#rejection ??= authFailureFromLegacyClose(description);
    this.#scheduleReconnect({ reason: description, event: "TRANSPORT_CLOSE", reasonCode: "transport_closed" });
  }

  #receiveError(reason: string): void {
    clearTimeout(this.#connectTimer);
    clearTimeout(this.#unknownErrorTimer);
    const lose = () => this.#scheduleReconnect({ reason, event: "TRANSPORT_ERROR", reasonCode: "transport_error" });
    if (reason !== UNKNOWN_TRANSPORT_ERROR) return lose();
    // The close that mostly follows can say more.
    this.#lastError ??= reason;
    this.#unknownErrorTimer = setTimeout(() => {
      // If the line was lost in another way meanwhile, reporting it here would count the loss
      // twice and lengthen the next delay.
      if (this.#state.status === "connecting" || this.#state.status === "connected") lose();
    }, 250);
  }

  /** The one way of every loss. Closes nothing: a transport that failed stays until the next attempt replaces it. */
  #scheduleReconnect({ reason, ...meta }: TransitionMeta): void {
    if (this.#closed) return;
    clearTimeout(this.#connectTimer);
    clearTimeout(this.#reconnectTimer);
    const text = this.#rejection ? rejectionTexts[this.#rejection] : reason?.trim();
    // A loss without text leaves the earlier error in place, such as the one noted while waiting
    // for the close.
    if (text) this.#lastError = text;
    const { handlers } = this.#options;
    handlers.interrupted();
    handlers.lost(new DaemonConnectionError(text || "Connection lost"));
    this.#serverInfo = null;
    // The same password would be refused again. This lasts beyond a later success, until
    // `setReconnectEnabled(true)`.
    if (this.authFailure) this.#reconnectEnabled = false;
    this.#setState({ status: "disconnected", ...(text && { reason: text }) }, { event: "TRANSPORT_CLOSE", ...meta });
    if (this.#state.status !== "disconnected") return; // A listener connected at once, or closed the client.

    if (this.#reconnectEnabled) this.#armReconnectTimer();
    else this.#abandonConnect();
  }

  /** No retry will come: waiting for the connection fails with the reason. */
  #abandonConnect(): void {
    const reason = this.#state.status === "disconnected" ? this.#state.reason : undefined;
    this.#settleConnect(
      this.authFailure
        ? new DaemonAuthenticationError(this.authFailure)
        : new Error(reason ?? "Transport disconnected before connect"),
    );
  }

  #armReconnectTimer(): void {
    const { baseDelayMs = 1500, maxDelayMs = 30_000 } = this.#options.config.reconnect ?? {};
    // With the defaults the third retry waits 1500 * 2 ** 2 = 6000 ms, and from the sixth on it is
    // 30,000.
    const delay = Math.min(baseDelayMs * 2 ** this.#reconnectAttempt, maxDelayMs);
    this.#reconnectAttempt += 1;
    this.#reconnectTimer = setTimeout(() => void this.#attemptConnect(), delay);
  }

  #disposeTransport(code: number, reason: string): void {
    const transport = this.#transport;
    if (!transport) return;
    // Cleared before any handler runs, so a nested call finds nothing left to dispose of.
    this.#transport = null;
    this.#options.handlers.interrupted();
    clearTimeout(this.#connectTimer);
    clearTimeout(this.#unknownErrorTimer);
    for (const stop of this.#stopListening) stop();
    this.#stopListening = [];
    try {
      transport.close(code, reason);
    } catch {
      // The line is gone either way.
    }
  }

  #settleConnect(error?: Error): void {
    const pending = this.#pendingConnect;
    // Cleared before settling, so the next `connect` gets a new promise instead of a settled one.
    this.#pendingConnect = null;
    if (error) pending?.reject(error);
    else pending?.resolve();
  }

  #setState(state: DaemonConnectionState, meta: TransitionMeta): void {
    const { identity, logger } = this.#options;
    const from = this.#state;
    this.#state = state;
    logTransition(logger, identity, from, state, meta);
    this.#untoldStates.push(state);
    // Example: a listener reconnects on "disconnected". "connecting" is queued as the second
    // entry, this nested call returns, and the outer loop tells it once everyone has heard of the
    // loss.
    if (this.#untoldStates.length > 1) return; // A listener has brought this about, and others still hear of the last.
    while (this.#untoldStates.length > 0) {
      this.#listeners.call(this.#untoldStates[0]!);
      // Removed only after the listeners ran: the entry marks that telling is under way. Removed
      // earlier, a nested change would start its own loop and reach some listeners out of order.
      this.#untoldStates.shift();
    }
  }
}
