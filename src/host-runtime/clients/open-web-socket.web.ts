import { defaultWebSocketFactory, type WebSocketFactory } from "@/client/transport/web-socket-transport";
import { isLoopbackHost } from "../addresses/endpoint";

let { __RUVAK_EARLY_SOCKET__: early } = globalThis as { __RUVAK_EARLY_SOCKET__?: WebSocket };

/** Nobody wants it when the host was removed, or is reached by another road. */
const PATIENCE_MS = 10_000;
if (early) setTimeout(() => early?.close(), PATIENCE_MS);

/** The same for all names of this machine, and with or without the usual port. */
function identify(address: string): string {
  const url = new URL(address);
  if (isLoopbackHost(url.hostname)) url.hostname = "localhost";
  return url.href;
}

function takeEarlySocket(url: string): WebSocket | undefined {
  if (!early || identify(early.url) !== identify(url)) return undefined;
  const socket = early;
  early = undefined;
  return socket.readyState <= WebSocket.OPEN ? socket : undefined;
}

/**
 * A page that was served by a daemon opens a socket to it while the app's own code is still loading. The first caller
 * that wants to connect there gets this socket, which saves two round trips on a slow line before the first text.
 */
export const openWebSocket: WebSocketFactory = (options) => {
  const socket = options.protocols ? undefined : takeEarlySocket(options.url);
  if (!socket) return defaultWebSocketFactory(options);
  // Whoever takes it listens from now on, and waits for this.
  if (socket.readyState === WebSocket.OPEN) queueMicrotask(() => socket.dispatchEvent(new Event("open")));
  return socket;
};
