import type { IncomingMessage } from "node:http";

const loopback = /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/;

/** A page goes by any name of this machine, and connects by another. */
function toLocalhost(origin: string): string {
  return origin.replace(/^http:\/\/(127\.0\.0\.1|\[::1\])(?=:|$)/, "http://localhost");
}

interface Entrance {
  /** Of the pages that come in like the daemon's own. */
  origins?: readonly string[] | undefined;
  password?: string | undefined;
}

/**
 * Who asks: the daemon's own page or a program, or a page from elsewhere, which has to know the password. Nothing for
 * whom the daemon doesn't listen to. Any web page can open a socket to the loopback host, but its origin tells; one that
 * has its own name lead here is found out by the host that it asks for.
 */
export function findVisitor(
  { headers }: Pick<IncomingMessage, "headers">,
  { origins = [], password }: Entrance,
): "own" | "stranger" | undefined {
  const { host = "", origin } = headers;
  if (!loopback.test(host)) return undefined;
  if (origin === undefined) return "own";
  const isKnown = [`http://${host}`, ...origins].some((known) => toLocalhost(known) === toLocalhost(origin));
  if (isKnown) return "own";
  return password ? "stranger" : undefined;
}
