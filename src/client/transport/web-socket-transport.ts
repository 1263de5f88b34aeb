import { Listeners } from "../../base/listeners.ts";
import type { DaemonTransport, DaemonTransportFactory, DaemonTransportOptions } from "./daemon-transport.ts";

/** What is used of a platform's web socket. */
export interface WebSocketLike {
  binaryType: string;
  readonly readyState?: number;
  send(frame: string | Uint8Array): void;
  close(code?: number, reason?: string): void;
  addEventListener(type: string, listener: (event: { data?: unknown }) => void): void;
}

export type WebSocketFactory = (options: DaemonTransportOptions) => WebSocketLike;

const OPEN = 1;

declare const WebSocket: new (url: string, protocols?: string[], options?: object) => WebSocketLike;

/** Only phones take headers; elsewhere a password travels as a subprotocol. Chromium fails on a third argument. */
export const defaultWebSocketFactory: WebSocketFactory = ({ url, protocols, headers }) =>
  "document" in globalThis ? new WebSocket(url, protocols) : new WebSocket(url, protocols, { headers });

export function createWebSocketTransportFactory(webSocketFactory: WebSocketFactory): DaemonTransportFactory {
  return (options) => openWebSocketTransport(webSocketFactory(options));
}

function openWebSocketTransport(socket: WebSocketLike): DaemonTransport {
  // Blobs are read one by one and overtake each other.
  socket.binaryType = "arraybuffer";

  // The socket keeps its listeners to the end: some sockets throw when an error event has no listener.
  function listenTo<Event>(type: string, read: (event: { data?: unknown }) => Event) {
    const listeners = new Listeners<Event>();
    socket.addEventListener(type, (event) => listeners.call(read(event)));
    return (callback: (event: Event) => void) => listeners.add(callback);
  }

  return {
    send(frame) {
      // A socket on its way out sends nothing any more, and pages complain. Its close tells of the loss.
      if (socket.readyState === undefined || socket.readyState <= OPEN) socket.send(frame);
    },
    close(code, reason) {
      try {
        socket.close(code, reason);
      } catch {
        socket.close(); // Pages may only give the codes 1000 and 3000 to 4999.
      }
    },
    onOpen: listenTo("open", () => undefined),
    onClose: listenTo("close", (event) => event),
    onError: listenTo("error", (event) => event),
    onMessage: listenTo("message", (event) => event.data),
  };
}
