/*
 * Takes each piece of data from the transport, finds out whether it is a binary frame or JSON, and
 * passes it on. Binary frames go straight to the file or terminal collaborator. JSON is parsed,
 * checked against its schema and normalised, then told to listeners, waiting requests and
 * subscriptions, in that order. Frames that are recognised count as a sign of life; broken ones
 * are dropped without harm to the connection. The class keeps no state of its own beyond the parts
 * it was given.
 */
import { toErrorMessage } from "../../base/error-message.ts";
import { isRecord } from "../../base/is-record.ts";
import { validateWSOutboundMessage } from "../../protocol/frames.ts";
import { normalizeProviderSnapshotUpdateMessage } from "../../protocol/provider-snapshot.ts";
import { parseServerInfoStatusPayload } from "../../protocol/server-info.ts";
import type { SessionOutboundMessage } from "../../protocol/session-messages.ts";
import { decodeFileTransferFrame } from "../../protocol/wire/file-transfer-frame.ts";
import { decodeTerminalStreamFrame, TerminalStreamOpcode } from "../../protocol/wire/terminal-stream-frame.ts";
import type { DaemonClientLogger } from "../client-log.ts";
import type { ClientTrace } from "../client-trace.ts";
import type { Collaborators } from "../collaborators.ts";
import type { DaemonConnection } from "../connection/daemon-connection.ts";
import type { Liveness } from "../connection/liveness.ts";
import { DaemonProtocolError } from "../errors.ts";
import type { Requests } from "../requests/requests.ts";
import { extractCorrelatedResponseIdentity } from "../requests/response-identity.ts";
import type { ConnectionSubscriptions } from "../subscriptions/connection-subscriptions.ts";
import { asUint8Array, decodeMessageData } from "../transport/frame-data.ts";
import type { DaemonClientRuntimeMetrics } from "./runtime-metrics.ts";

declare const performance: { now(): number }; // Phones have it, their types do not.

interface BlobLike {
  arrayBuffer(): Promise<ArrayBuffer>;
}

export interface InboundParts {
  connection: DaemonConnection;
  liveness: Liveness;
  requests: Requests;
  subscriptions: ConnectionSubscriptions;
  collaborators: Collaborators;
  /** Provider snapshots are handed on as they came: neither fetched nor expanded. */
  keepsWireSnapshots: boolean;
  /**
   * Called with the normalised message, before the requests that wait for it are resolved.
   */
  tellListeners: (message: SessionOutboundMessage) => void;
  trace: ClientTrace;
  logger: DaemonClientLogger;
  metrics: DaemonClientRuntimeMetrics | undefined;
}

/** The way of a message through the client: read and checked once, then told to everyone in a fixed order. */
export class InboundFrames {
  readonly #parts: InboundParts;

  constructor(parts: InboundParts) {
    this.#parts = parts;
  }

  handleTransportMessage(received: unknown): void {
    // Some transports hand over an event with the content in `data`, others the content itself.
    const data = isRecord(received) && "data" in received ? received.data : received;
    // Comes back into this method as bytes once read, so frames that arrive meanwhile can overtake
    // it.
    if (isBlob(data)) return void this.#readBlob(data);
    const bytes = asUint8Array(data);
    const { trace } = this.#parts;
    const section = trace.beginTraceSection("ruvak.ws.frame.inbound", describeInboundTransportFrame(data, bytes));
    try {
      // Bytes are tried as a binary frame first. If no decoder knows them they may still be JSON
      // sent as bytes, and go on as text.
      if (bytes && this.#tryHandleBinaryFrame(bytes)) return;
      const text = decodeMessageData(data);
      if (text !== undefined) this.#handleJsonPayload(text, bytes?.length ?? text.length);
    } finally {
      trace.endTraceSection(section);
    }
  }

  handleSessionMessage(received: SessionOutboundMessage): void {
    const { subscriptions, collaborators, keepsWireSnapshots } = this.#parts;
    // The subscriptions see the message first; if they throw, it is logged and goes no further.
    const message = this.#normalize(received, (raw) => subscriptions.normalize(raw));
    if (!message) return;
    if (!keepsWireSnapshots && message.type === "providers_snapshot_update") {
      const { snapshotHash, compactSnapshot } = message.payload;
      // A snapshot with a hash but no compact content only names what it stands for. It goes to
      // the collaborator if a subscription owns it and is otherwise dropped; either way listeners
      // don't get it here. One with compact content goes on and is expanded on delivery.
      if (snapshotHash && !compactSnapshot) {
        if (subscriptions.owns(message)) collaborators.providerSnapshots.receive(message);
        return;
      }
    }
    this.deliverSessionMessage(message);
  }

  /**
   * The order is fixed: connection, listeners, creations, waiters, subscriptions. Code that awaits
   * an answer can thus rely on the listeners having heard it already.
   */
  deliverSessionMessage(received: SessionOutboundMessage): void {
    const { connection, collaborators, keepsWireSnapshots, requests, subscriptions, tellListeners } = this.#parts;
    const message = this.#normalize(received, (raw) =>
      normalizeProviderSnapshotUpdateMessage(raw, !keepsWireSnapshots),
    );
    if (!message) return;
    const serverInfo = message.type === "status" && parseServerInfoStatusPayload(message.payload);
    // Comes before the listeners, so that one that looks at the connection finds the new server
    // info there.
    if (serverInfo) connection.receiveServerInfo(serverInfo);
    tellListeners(message);
    if (message.type === "workspace.create.update" || message.type === "agent.create.update") {
      // An update with a subscription id belongs to that subscription, which gets it below.
      if (message.payload.subscriptionId === undefined) collaborators.creations.receive(message.payload);
    }
    requests.resolveWaiters(message);
    subscriptions.receive(message);
  }

  /** What cannot be normalised is dropped like what breaks its schema. */
  #normalize(
    message: SessionOutboundMessage,
    normalize: (message: SessionOutboundMessage) => SessionOutboundMessage,
  ): SessionOutboundMessage | undefined {
    try {
      return normalize(message);
    } catch (error) {
      this.#warnOfInvalid(message.type, error);
      return undefined;
    }
  }

  #warnOfInvalid(msgType: string, error: unknown): void {
    this.#parts.logger.warn({ msgType, error: toErrorMessage(error) }, "Message validation failed");
  }

  async #readBlob(blob: BlobLike): Promise<void> {
    const { connection } = this.#parts;
    // Remembered before the wait: if the connection has a new transport by the time the Blob is
    // read, the bytes belong to the old one and are dropped. A failed read is dropped too.
    const { transport } = connection;
    const bytes = await blob.arrayBuffer().catch(() => undefined);
    if (bytes && connection.transport === transport) this.handleTransportMessage(bytes);
  }

  #tryHandleBinaryFrame(bytes: Uint8Array): boolean {
    const { collaborators, liveness, metrics } = this.#parts;
    // False means that neither decoder knew the bytes, and then nothing has been counted or
    // traced.
    const file = decodeFileTransferFrame(bytes);
    if (file) {
      this.#traceMessage("binary", "file", file.opcode);
      liveness.receiveFrame();
      collaborators.files.handleFileTransferFrame(file);
      // The time spent on file frames is not measured and is recorded as 0.
      metrics?.recordBinaryFrame("other", bytes.length, 0);
      return true;
    }
    const terminal = decodeTerminalStreamFrame(bytes);
    if (!terminal) return false;
    this.#traceMessage("binary", "terminal", terminal.opcode);
    liveness.receiveFrame();
    const startedAt = performance.now();
    collaborators.terminals.handleFrame(terminal);
    const kind = terminal.opcode === TerminalStreamOpcode.Snapshot ? "snapshot" : "output";
    metrics?.recordBinaryFrame(kind, bytes.length, performance.now() - startedAt);
    return true;
  }

  #handleJsonPayload(text: string, size: number): void {
    const { connection, liveness, metrics } = this.#parts;
    // Taken before parsing, so the recorded time covers parsing, checking and all that listeners
    // do synchronously.
    const startedAt = performance.now();
    const value = this.#parseJson(text, size);
    // Text that is not JSON is dropped without a log line and does not count as a sign of life.
    if (value === undefined) return;
    const result = validateWSOutboundMessage(value);
    if (!result.success) return this.#refuse(value, result.error);
    // Placed after the check, so a frame that breaks its schema does not count as a sign of life
    // either.
    liveness.receiveFrame();
    const frame = result.data;
    // Ends here: a rejection is neither traced as a message nor counted in the metrics.
    if (frame.type === "hello.rejected") return connection.receiveRejection(frame.reason);

    const messageType = frame.type === "session" ? frame.message.type : frame.type;
    this.#traceMessage(frame.type, messageType);
    // What is neither a session message nor a rejection is taken as a pong.
    if (frame.type === "session") this.handleSessionMessage(frame.message);
    else liveness.receivePong();
    metrics?.recordMessage(messageType, size, performance.now() - startedAt);
    if (frame.type === "session" && frame.message.type === "agent_stream") {
      metrics?.recordAgentStream(frame.message.payload);
    }
  }

  /** Nothing for what is not JSON. */
  #parseJson(text: string, size: number): unknown {
    const { trace } = this.#parts;
    const section = trace.beginTraceSection("ruvak.ws.json.parse", { size: String(size) });
    try {
      return JSON.parse(text);
    } catch {
      return undefined;
    } finally {
      trace.endTraceSection(section);
    }
  }

  /** Drops a frame that breaks its schema. A request that it answers fails now, not when its time is up. */
  #refuse(frame: unknown, error: Error): void {
    const identity = extractCorrelatedResponseIdentity(frame);
    const type = isRecord(frame) ? frame.type : undefined;
    // Logged under the response type if the frame answers a request, else under its own type, else
    // as "unknown".
    this.#warnOfInvalid(identity?.responseType ?? (typeof type === "string" ? type : "unknown"), error);
    if (identity) this.#parts.requests.rejectWaitersForRequestId(identity.requestId, new DaemonProtocolError(identity));
  }

  #traceMessage(envelopeType: string, messageType: string, opcode?: number): void {
    const attributes = { envelopeType, messageType, ...(opcode !== undefined && { opcode: String(opcode) }) };
    this.#parts.trace.traceInstant("ruvak.ws.message.inbound", attributes);
  }
}

function isBlob(data: unknown): data is BlobLike {
  // Goes by shape, not by class. Array buffers and typed arrays have no `arrayBuffer` member, so
  // they are not taken for Blobs.
  return typeof data === "object" && data !== null && "arrayBuffer" in data;
}

function describeInboundTransportFrame(data: unknown, bytes: Uint8Array | undefined): { kind: string; size: string } {
  if (bytes) return { kind: "binary", size: String(bytes.length) };
  return typeof data === "string" ? { kind: "text", size: String(data.length) } : { kind: "unknown", size: "0" };
}
