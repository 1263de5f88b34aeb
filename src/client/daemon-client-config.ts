import type { ClientCapabilities, WSHelloMessage } from "../protocol/frames.ts";
import type { DaemonClientLogger } from "./client-log.ts";
import type { TraceSink } from "./client-trace.ts";
import type { DaemonTransportFactory } from "./transport/daemon-transport.ts";
import type { WebSocketFactory } from "./transport/web-socket-transport.ts";

type MaybePromise<Value> = Value | Promise<Value>;

export interface DaemonClientConfig {
  /** A daemon's or a relay's web socket address, or whatever `transportFactory` understands. */
  url: string;
  clientId: string;
  /** "cli" when left out. */
  clientType?: WSHelloMessage["clientType"];
  password?: string | undefined;
  /** An `Authorization` header, for when neither a token nor a password takes its place. */
  authHeader?: string | undefined;
  /** Asked before every attempt; a token goes before the password. */
  localCredential?: (() => MaybePromise<string | null | undefined>) | undefined;
  appVersion?: string | undefined;
  /** Laid over the capabilities that every client has. */
  capabilities?: ClientCapabilities | undefined;
  transportFactory?: DaemonTransportFactory | undefined;
  /** Opens the sockets where there is no `transportFactory`. */
  webSocketFactory?: WebSocketFactory | undefined;
  /** End-to-end encryption through a relay. */
  e2ee?: { enabled: boolean; daemonPublicKeyB64?: string | undefined } | undefined;
  reconnect?: { enabled?: boolean; baseDelayMs?: number; maxDelayMs?: number } | undefined;
  /** From opening the line to the daemon's first word about itself; 15000 when left out. */
  connectTimeoutMs?: number | undefined;
  /** What is sent without waiting for an answer is dropped quietly while there is no connection. */
  suppressSendErrors?: boolean | undefined;
  /** "wire" hands provider snapshots on as they came, neither fetched nor expanded. */
  providerSnapshots?: "wire" | undefined;
  /** Tells the clients of one host apart in the log. */
  runtimeGeneration?: number | undefined;
  /** Above 0: logs what arrives, this often. */
  runtimeMetricsIntervalMs?: number | undefined;
  /** Over how long the figures add up before they start again; the interval when left out. */
  runtimeMetricsWindowMs?: number | undefined;
  logger?: DaemonClientLogger | undefined;
  trace?: TraceSink | undefined;
}
