import { utf8ToBytes } from "@noble/ciphers/utils.js";
import { wrapSessionMessage } from "../../protocol/frames.ts";
import { hostSupportsFeature } from "../../protocol/server-info.ts";
import type { SessionInboundMessage } from "../../protocol/session-messages.ts";
import { encodeMessagePart } from "../../protocol/wire/message-part-frame.ts";
import type { DaemonConnection } from "../connection/daemon-connection.ts";
import { asError } from "../errors.ts";
import type { LinePace } from "./line-pace.ts";

/** In characters. A slow line is done with it in about a second. */
const LONG = 32_768;

type StopRequest = Extract<SessionInboundMessage, { type: "cancel_agent_request" }>;

interface WaitingMessage {
  type: SessionInboundMessage["type"];
  /** The agent that is told something, or to stop. */
  agentId: string | undefined;
  requestId: string | undefined;
  frame: string;
}

interface Options {
  connection: DaemonConnection;
  pace: LinePace;
  /** Something of the request has arrived. */
  onProgress: (requestId: string) => void;
  onError: (requestId: string, error: Error) => void;
}

/**
 * Sends a long message, with pictures for example, in parts: whatever else is said goes in between. Only messages of the
 * same kind wait for it, so that an agent hears them in order. Stopping the agent is for what it is at and for what it was
 * told before, so a stop goes out twice: at once, and right behind the agent's message.
 */
export class LongMessages {
  readonly #options: Options;
  /** The first is on its way. */
  #queue: WaitingMessage[] = [];

  constructor(options: Options) {
    this.#options = options;
  }

  /** False for a message that goes out by itself, as all do to an older daemon. */
  take(message: SessionInboundMessage, frame: string): boolean {
    if (message.type === "cancel_agent_request") return this.#takeStop(message, frame);
    const { type } = message;
    const isBehindOthers = this.#queue.some((other) => other.type === type);
    if (!isBehindOthers && (frame.length <= LONG || !this.#takesParts)) return false;
    const agentId = type === "send_agent_message_request" ? message.agentId : undefined;
    const requestId = "requestId" in message ? message.requestId : undefined;
    this.#queue.push({ type, agentId, requestId, frame });
    if (this.#queue.length === 1) void this.#sendAll(this.#queue);
    return true;
  }

  /** The line is lost, and with it what was on its way. */
  clear(): void {
    this.#queue = [];
  }

  get #takesParts(): boolean {
    return hostSupportsFeature(this.#options.connection.serverInfo, "messageParts");
  }

  #takeStop({ requestId, ...stop }: StopRequest, frame: string): boolean {
    const { type, agentId } = stop;
    const last = this.#queue.findLastIndex((other) => other.agentId === agentId);
    if (last === -1) return false;
    // Without an id it is not answered: the person hears of the second one.
    const atOnce = JSON.stringify(wrapSessionMessage(stop));
    this.#options.connection.sendText("session", type, atOnce);
    this.#queue.splice(last + 1, 0, { type, agentId, requestId, frame });
    return true;
  }

  async #sendAll(queue: WaitingMessage[]): Promise<void> {
    while (queue === this.#queue && queue[0]) {
      const { type, requestId, frame } = queue[0];
      try {
        if (frame.length <= LONG) this.#options.connection.sendText("session", type, frame);
        else await this.#send(utf8ToBytes(frame), () => queue === this.#queue);
      } catch (error) {
        if (requestId !== undefined) this.#options.onError(requestId, asError(error));
      }
      queue.shift();
    }
  }

  async #send(bytes: Uint8Array, isWanted: () => boolean): Promise<void> {
    const { connection, pace, onProgress } = this.#options;
    const tellProgress = () => {
      for (const { requestId } of this.#queue) if (requestId !== undefined) onProgress(requestId);
    };
    for (let offset = 0; offset < bytes.length;) {
      if (pace.isStageFull) await pace.makeRoom(tellProgress);
      if (!isWanted()) return;
      const payload = bytes.subarray(offset, offset + pace.stageSize);
      offset += payload.length;
      connection.sendBinaryFrame(encodeMessagePart({ isLast: offset === bytes.length, payload }));
      pace.count(payload.length);
    }
  }
}
