import type { IncomingMessage } from "node:http";

/** Whether a program on this very machine asks for itself. A proxy that runs here says for whom it asks. */
export function isFromHere({ socket, headers }: Pick<IncomingMessage, "socket" | "headers">): boolean {
  const isProxied = headers["x-forwarded-for"] !== undefined || headers.forwarded !== undefined;
  return !isProxied && socket.remoteAddress !== undefined && socket.remoteAddress === socket.localAddress;
}
