import { bytesToUtf8 } from "@noble/ciphers/utils.js";
import type { WebSocket } from "ws";
import { LRUCache } from "../../src/base/lru-cache.ts";
import type { EncryptedChannel } from "../../src/protocol/wire/encrypted-channel.ts";
import { findNetwork } from "./find-network.ts";
import { Guesses } from "./guesses.ts";
import { openLine } from "./open-line.ts";
import { Session } from "./session.ts";
import type { SessionHost } from "./session-host.ts";

/** How long a client may take to agree to the end of its line. */
const patience = 1000;

export interface ClientSocket {
  socket: WebSocket;
  /** A page from elsewhere is a stranger. */
  visitor: "own" | "stranger" | "remote";
  /** Where the client is. A relay does not say. */
  address?: string | undefined;
  /** It runs on this very machine. */
  isHere?: boolean;
  /** Called when the client is let in. */
  onEnter?: (() => void) | undefined;
  /** What came with the request for the socket. */
  bearerPassword?: string | undefined;
  /** Set when the connection goes through a relay, which must not be able to read it. */
  channel?: EncryptedChannel;
}

/** The clients that are connected, directly or through a relay. */
export class Sessions {
  readonly #host: SessionHost;
  readonly #sockets = new Set<WebSocket>();
  /** Who guesses passwords makes only their own kind wait, and of these only their own network. */
  readonly #guesses = new LRUCache<string, Guesses>(10_000);

  constructor(host: SessionHost) {
    this.#host = host;
  }

  open({ socket, visitor, address, isHere = false, onEnter, bearerPassword, channel }: ClientSocket): void {
    const place = `${visitor} ${findNetwork(address)}`;
    const guesses = this.#guesses.get(place) ?? new Guesses();
    this.#guesses.set(place, guesses);
    const session = new Session(this.#host, openLine(socket, channel), {
      needsPassword: visitor === "stranger",
      guesses,
      isHere,
      onEnter,
      bearerPassword,
    });
    this.#sockets.add(socket);

    function read(data: Uint8Array, isBinary: boolean): string | Uint8Array {
      if (channel) return channel.open(data);
      return isBinary ? data : bytesToUtf8(data);
    }
    function receive(data: Buffer, isBinary: boolean): void {
      let frame: string | Uint8Array;
      try {
        frame = read(new Uint8Array(data.buffer, data.byteOffset, data.length), isBinary);
      } catch {
        socket.off("message", receive); // What comes before the close may still be readable.
        return socket.close(1008, "End-to-end encryption failed");
      }
      session.receive(frame);
    }
    socket.on("message", receive);
    socket.on("error", (error) => console.warn(`[Session] ${error.message}`));
    socket.on("close", () => {
      this.#sockets.delete(socket);
      session.end();
    });
  }

  /** Cuts every line without a word, as a lost network does. */
  drop(): void {
    for (const socket of this.#sockets) socket.terminate();
  }

  /** Closes every connection, with a reason. */
  close(): void {
    for (const socket of this.#sockets) socket.close(1001, "The host is shutting down");
    setTimeout(() => this.drop(), patience).unref();
  }
}
