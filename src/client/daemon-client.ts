import type { ServerInfoStatusPayload } from "../protocol/server-info.ts";
import type { ClientCore } from "./client-core.ts";
import { defaultLogger } from "./client-log.ts";
import { ClientTrace } from "./client-trace.ts";
import { createCollaborators } from "./collaborators.ts";
import type { DaemonConnectionState } from "./connection/connection-state.ts";
import { DaemonConnection } from "./connection/daemon-connection.ts";
import { Liveness, type PingOptions } from "./connection/liveness.ts";
import { describeConnection } from "./connection/transition-log.ts";
import type { DaemonClientConfig } from "./daemon-client-config.ts";
import { DaemonConnectionError, type DaemonAuthFailureReason } from "./errors.ts";
import { InboundFrames } from "./inbound/inbound-frames.ts";
import { MessageListeners } from "./inbound/message-listeners.ts";
import { DaemonClientRuntimeMetrics } from "./inbound/runtime-metrics.ts";
import { createOperations, type Operations } from "./operations/operations.ts";
import { Requests } from "./requests/requests.ts";
import { DEFAULT_CLIENT_CAPABILITIES } from "./subscriptions/client-capabilities.ts";
import { ConnectionSubscriptions } from "./subscriptions/connection-subscriptions.ts";

// The constructor assigns exactly the operations that this declares.
// oxlint-disable-next-line typescript/no-unsafe-declaration-merging
export interface DaemonClient extends Operations {}

/**
 * One living connection to one daemon. It says hello, waits until the daemon has introduced itself, notices when the
 * daemon is gone, connects again and restores its subscriptions. Requests in flight fail with the connection and are
 * never sent again by themselves.
 */
// oxlint-disable-next-line typescript/no-unsafe-declaration-merging
export class DaemonClient extends MessageListeners {
  readonly #connection: DaemonConnection;
  readonly #liveness: Liveness;
  readonly #requests: Requests;

  /** Connects nothing yet. Throws without a client id. */
  constructor(options: DaemonClientConfig) {
    const logger = options.logger ?? defaultLogger;
    super((error) => logger.error({ err: error }, "Message listener failed"));
    const config = { ...options, clientId: options.clientId.trim() };
    if (!config.clientId) throw new Error("Daemon client requires a non-empty clientId");

    const capabilities = { ...DEFAULT_CLIENT_CAPABILITIES, ...config.capabilities };
    const identity = describeConnection(config);
    const trace = new ClientTrace(config.trace);
    const connection = new DaemonConnection({
      config,
      capabilities,
      identity,
      logger,
      trace,
      handlers: {
        message: (data) => inbound.handleTransportMessage(data),
        ready(serverInfo) {
          liveness.start();
          subscriptions.restore(serverInfo, capabilities);
          collaborators.creations.reconnect();
          requests.flushPendingSendQueue();
        },
        interrupted() {
          liveness.stop();
          subscriptions.disconnected();
          collaborators.providerSnapshots.clear();
        },
        lost(error) {
          requests.rejectAll(error);
          liveness.reject(error);
          collaborators.terminals.clearSlots();
        },
        closed() {
          const error = new DaemonConnectionError("Daemon client closed");
          requests.rejectAll(error);
          liveness.reject(error);
          subscriptions.close(error);
          collaborators.creations.close();
          collaborators.terminals.clearSlots();
          metrics?.stop();
        },
        ping: (timeoutMs) =>
          this.ping({ timeoutMs }).catch((error: unknown) => {
            if (!connection.meter.isCatchingUp) throw error;
          }),
      },
    });
    const liveness = new Liveness(connection);
    const requests = new Requests({
      connection,
      prepareRequest: (message) => subscriptions.prepareRequest(message),
      suppressSendErrors: config.suppressSendErrors === true,
    });
    const subscriptions = new ConnectionSubscriptions({ connection, requests, logger });
    const core: ClientCore = {
      requests,
      subscriptions,
      connection,
      messages: this,
      logger,
      keepsWireSnapshots: config.providerSnapshots === "wire",
      handleSessionMessage: (message) => inbound.handleSessionMessage(message),
      deliverSessionMessage: (message) => inbound.deliverSessionMessage(message),
    };
    const collaborators = createCollaborators(core);
    const { runtimeMetricsIntervalMs: intervalMs = 0, runtimeMetricsWindowMs: windowMs = 0 } = config;
    const getConnectionStatus = () => connection.state.status;
    const metrics =
      intervalMs > 0
        ? new DaemonClientRuntimeMetrics({ logger, identity, getConnectionStatus, intervalMs, windowMs })
        : undefined;
    const inbound = new InboundFrames({
      connection,
      liveness,
      requests,
      subscriptions,
      collaborators,
      keepsWireSnapshots: core.keepsWireSnapshots,
      tellListeners: (message) => this.tell(message),
      trace,
      logger,
      metrics,
    });

    this.#connection = connection;
    this.#liveness = liveness;
    this.#requests = requests;
    Object.assign(this, createOperations(core, collaborators));
  }

  /**
   * Resolves once the daemon has introduced itself. Goes on trying while reconnecting is on; fails when an attempt
   * cannot even start, when the daemon refuses the credentials, and when the client is closed.
   */
  connect(): Promise<void> {
    return this.#connection.connect();
  }

  /** Connects now rather than at the next retry. With `verify`, a connection that seems fine has to prove it. */
  ensureConnected(options?: { verify?: boolean }): void {
    this.#connection.ensureConnected(options);
  }

  verifyConnection(): void {
    this.#connection.verifyConnection();
  }

  /** Ends the client for good. Pending requests fail. */
  async close(): Promise<void> {
    this.#connection.close();
  }

  setReconnectEnabled(enabled: boolean): void {
    this.#connection.setReconnectEnabled(enabled);
  }

  getConnectionState(): DaemonConnectionState {
    return this.#connection.state;
  }

  /** Tells the present state at once, and then every one that follows. */
  subscribeConnectionStatus(listener: (state: DaemonConnectionState) => void): () => void {
    return this.#connection.subscribe(listener);
  }

  get isConnected(): boolean {
    return this.#connection.state.status === "connected";
  }

  get isConnecting(): boolean {
    return this.#connection.state.status === "connecting";
  }

  /** Whether a request waits for its answer. */
  get isBusy(): boolean {
    return !this.#requests.isEmpty;
  }

  /** What went wrong with the connection last, in words. */
  get lastError(): string | null {
    return this.#connection.lastError;
  }

  get authFailureReason(): DaemonAuthFailureReason | null {
    return this.#connection.authFailure;
  }

  /** Whether the daemon has refused the last attempt for its protocol. */
  get isIncompatible(): boolean {
    return this.#connection.isIncompatible;
  }

  /** What the daemon says of itself; null while there is no connection. */
  getLastServerInfoMessage(): ServerInfoStatusPayload | null {
    return this.#connection.serverInfo;
  }

  getLastLivenessRttMs(): number | null {
    return this.#liveness.lastRttMs;
  }

  /** The way to the daemon and back, in ms. */
  measureLatency(options?: PingOptions): Promise<number> {
    return this.#liveness.measureLatency(options);
  }

  /** The same, but a daemon that fails to answer twice in a row counts as gone. */
  livenessPing(options?: PingOptions): Promise<number> {
    return this.#liveness.livenessPing(options);
  }
}
