import { WebSocket } from "ws";
import type { EncryptedChannel } from "../../src/protocol/wire/encrypted-channel.ts";
import type { Line } from "./session.ts";

/** In bytes. So much may wait for a client, besides a message as long as the longest that it was sent. */
const mostWaiting = 32 * 1024 * 1024;

/**
 * What a client hears, through a channel where a relay listens in. What it has not read yet lies in the daemon's memory,
 * so one that reads too slowly is cut off. It comes back, and fetches what it has missed.
 */
export function openLine(socket: WebSocket, channel?: EncryptedChannel): Line {
  let longest = 0;
  return {
    send(frame, onSent) {
      if (socket.readyState === WebSocket.OPEN && socket.bufferedAmount > mostWaiting + longest) {
        console.warn("[Session] A client that reads too slowly was cut off.");
        socket.terminate();
      }
      const sealed = channel ? channel.seal(frame) : frame;
      longest = Math.max(longest, Buffer.byteLength(sealed));
      socket.send(sealed, () => onSent?.());
    },
    close: (code, reason) => socket.close(code, reason),
  };
}
