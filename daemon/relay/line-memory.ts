import type { Duplex } from "node:stream";
import type { WebSocket } from "ws";
import type { HeldBytes } from "./held-bytes.ts";

/** In bytes. So much memory a frame takes besides what it says, and each piece in which it comes. */
const frameCost = 500;
/** In bytes, of what a side has yet to read. */
const mostUnread = 1024 * 1024;

/** What lies in the relay's memory for one side of a line: what it has said so far, and what it has yet to read. */
export class LineMemory {
  readonly #socket: WebSocket;
  readonly #network: string;
  #held: HeldBytes;
  /** Of the frame that has not ended yet: its bytes, and in how many pieces they came. */
  #unfinished = 0;
  #pieces = 0;
  #lastPiece = 0;
  /** What waits for a partner. */
  #kept = 0;
  #unreadFrames = 0;

  constructor(socket: WebSocket, stream: Duplex, network: string, held: HeldBytes) {
    this.#socket = socket;
    this.#network = network;
    this.#held = held;
    // Before the socket, which would collect a whole frame, however long it is, and tells at once of what has ended.
    stream.prependListener("data", ({ length }: Buffer) => {
      this.#unfinished += length;
      this.#lastPiece = length;
      this.#pieces += 1;
      this.#weigh();
    });
  }

  /** It reads too slowly to be told more for now. */
  get isFull(): boolean {
    return this.#unread > mostUnread;
  }

  /** To be called for each frame that has come. What is left can only have come with the last piece. */
  end(length: number): void {
    const header = length > 65_535 ? 14 : length > 125 ? 8 : 6;
    this.#unfinished = Math.max(0, Math.min(this.#unfinished - length - header, this.#lastPiece));
    this.#pieces = this.#unfinished > 0 ? 1 : 0;
    this.#weigh();
  }

  /** For a frame that waits for a partner. */
  keep(length: number): void {
    this.#kept += length + frameCost;
    this.#weigh();
  }

  /** Counts a frame until this side has read it. `send` gets what its socket is to call then. */
  tell(send: (onRead: () => void) => void, onRead?: () => void): void {
    this.#unreadFrames += 1;
    send(() => {
      this.#unreadFrames -= 1;
      this.#weigh();
      onRead?.();
    });
    this.#weigh();
  }

  /** It has a partner now: what it said is on its way, and other limits hold. */
  moveTo(held: HeldBytes): void {
    this.release();
    this.#kept = 0;
    this.#held = held;
    this.#weigh();
  }

  release(): void {
    this.#held.release(this.#socket);
  }

  get #unread(): number {
    return this.#socket.bufferedAmount + this.#unreadFrames * frameCost;
  }

  #weigh(): void {
    if (this.#socket.readyState !== this.#socket.OPEN) return; // Its end releases it.
    const bytes = this.#unfinished + this.#pieces * frameCost + this.#kept + this.#unread;
    this.#held.set(this.#socket, bytes, this.#network);
  }
}
