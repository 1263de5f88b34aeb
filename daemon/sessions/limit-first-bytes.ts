import type { Duplex } from "node:stream";
import type { WebSocket } from "ws";

/** More than any hello needs. */
const mostBytes = 16 * 1024;

/** Hangs up on a client that sends more than a hello. Gives back what lifts that, to be called once it is let in. */
export function limitFirstBytes(socket: WebSocket, stream: Duplex): () => void {
  let received = 0;
  // The socket itself would first collect a whole frame, however long it is.
  function count({ length }: Buffer): void {
    received += length;
    if (received > mostBytes) socket.terminate();
  }
  stream.on("data", count);
  return () => {
    received = -Infinity; // What came along with the hello is still to be counted.
    stream.off("data", count);
  };
}
