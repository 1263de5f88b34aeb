import { hostname } from "node:os";
import { fromByteArray } from "base64-js";
import { WebSocket } from "ws";
import type { ConnectionOfferV2 } from "../../src/protocol/connection-offer.ts";
import { answerGreeting } from "../../src/protocol/wire/encrypted-channel.ts";
import { buildRelayWebSocketUrl } from "../../src/protocol/wire/relay-url.ts";
import type { Identity } from "../identity.ts";
import { limitFirstBytes } from "../sessions/limit-first-bytes.ts";
import type { Sessions } from "../sessions/sessions.ts";

const retryDelay = 1500;
/**
 * Between two pings, in milliseconds. A line that broke without a word, as while the machine slept, is noticed after
 * two.
 */
const pulse = 30_000;
/**
 * In pulses: six hours. After that a new socket waits in place of the old one. The answers to pings count among the
 * first bytes of the client that comes, and those are limited.
 */
const longestWait = 720;

/** Lets clients in through a relay: one socket always waits there for the next of them. */
export class RelayLink {
  /** What an app needs to know to come in this way. */
  readonly offer: ConnectionOfferV2;
  readonly #url: string;
  readonly #identity: Identity;
  readonly #sessions: Sessions;
  #waiting: WebSocket | undefined;
  #retry: NodeJS.Timeout | undefined;
  /** Said once, until the relay is there again. */
  #isMissed = false;

  constructor(endpoint: string, identity: Identity, sessions: Sessions) {
    const { serverId, keyPair } = identity;
    const relay = { endpoint, useTls: false };
    this.offer = { v: 2, serverId, hostname: hostname(), daemonPublicKeyB64: fromByteArray(keyPair.publicKey), relay };
    this.#url = buildRelayWebSocketUrl({ ...relay, serverId }, "daemon");
    this.#identity = identity;
    this.#sessions = sessions;
    this.#wait();
  }

  /** Takes no more connections; those that are open stay. */
  close(): void {
    clearTimeout(this.#retry);
    this.#isMissed = true; // To a socket that is still connecting, its end is an error.
    this.#waiting?.off("close", this.#waitAgain).terminate();
  }

  #wait(): void {
    const socket = new WebSocket(this.#url, { handshakeTimeout: pulse });
    this.#waiting = socket;
    let onEnter: (() => void) | undefined;
    socket.on("upgrade", ({ socket: stream }) => {
      // Listening to the stream before the socket does would take its first bytes away.
      socket.on("open", () => (onEnter = limitFirstBytes(socket, stream)));
    });
    let isHeard = true;
    let beat: NodeJS.Timeout | undefined;
    let pulses = 0;
    socket.on("open", () => {
      this.#isMissed = false;
      beat = setInterval(() => {
        pulses += 1;
        if (!isHeard || pulses > longestWait) return socket.terminate();
        isHeard = false;
        socket.ping();
      }, pulse);
    });
    socket.on("pong", () => (isHeard = true));
    socket.on("close", () => clearInterval(beat));
    socket.on("error", ({ message }) => {
      if (!this.#isMissed) console.warn(`[Relay] No client can come in by it: ${message}`);
      this.#isMissed = true;
    });
    socket.on("close", this.#waitAgain);
    socket.once("message", (greeting: Buffer) => {
      clearInterval(beat);
      socket.off("close", this.#waitAgain);
      this.#wait();
      this.#greet(socket, greeting, onEnter);
    });
  }

  readonly #waitAgain = () => {
    this.#retry = setTimeout(() => this.#wait(), retryDelay);
  };

  #greet(socket: WebSocket, greeting: Buffer, onEnter: (() => void) | undefined): void {
    try {
      const { reply, channel } = answerGreeting(this.#identity.keyPair, new Uint8Array(greeting));
      socket.send(reply);
      this.#sessions.open({ socket, channel, visitor: "remote", onEnter });
    } catch {
      socket.close(1008, "End-to-end encryption failed");
    }
  }
}
