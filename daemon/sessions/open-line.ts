import { WebSocket } from "ws";
import type { EncryptedChannel } from "../../src/protocol/wire/encrypted-channel.ts";
import { followReading } from "./follow-reading.ts";
import type { Line } from "./session.ts";

/** In bytes. So much news may wait for a client. */
const mostWaiting = 32 * 1024 * 1024;
/** In bytes. Only pages that a client has asked for are as long as this. They are on their way for a while, and no sign
 * of a client that doesn't read. */
const pageLength = 4 * 1024 * 1024;

/**
 * What is sent to a client, encrypted by `channel` where a relay carries it. What it has not read yet lies in the
 * daemon's memory, so one that reads too slowly is cut off. It comes back, and fetches what it has missed.
 */
export function openLine(socket: WebSocket, channel?: EncryptedChannel): Line {
  let waitingPages = 0;
  return {
    send(frame, onSent) {
      if (socket.readyState === WebSocket.OPEN && socket.bufferedAmount - waitingPages > mostWaiting) {
        console.warn("[Session] A client that reads too slowly was cut off.");
        socket.terminate();
      }
      const sealed = channel ? channel.seal(frame) : frame;
      const length = Buffer.byteLength(sealed);
      const counted = length >= pageLength ? length : 0;
      waitingPages += counted;
      socket.send(sealed, () => {
        waitingPages -= counted;
        onSent?.();
      });
    },
    whenRead: followReading(socket),
    close: (code, reason) => socket.close(code, reason),
  };
}
