import type { IncomingMessage } from "node:http";

const loopback = /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/;

/**
 * Whether the request comes from this machine's own pages or programs. Any web page can open a socket to the loopback
 * host, but its origin tells; one that has its own name lead here is found out by the host that it asks for.
 */
export function isAllowedRequest({ headers }: Pick<IncomingMessage, "headers">): boolean {
  const { host = "", origin } = headers;
  return loopback.test(host) && (origin === undefined || loopback.test(origin.replace(/^http:\/\//, "")));
}
