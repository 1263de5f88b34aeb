import type { IncomingMessage } from "node:http";
import { isIP } from "node:net";
import type { DaemonFacts } from "./daemon-facts.ts";

const loopback = /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/;

/** A page goes by any name of this machine, and connects by another. */
function toLocalhost(origin: string): string {
  return origin.replace(/^http:\/\/(127\.0\.0\.1|\[::1\])(?=:|$)/, "http://localhost");
}

export interface Entrance {
  /** Of the pages that come in like the daemon's own. */
  origins?: readonly string[] | undefined;
  password?: string | undefined;
  /** It listens to other machines, too. */
  isOpenToOthers?: boolean | undefined;
  /** By which the machine is known to them; true for any. */
  hostnames?: true | readonly string[] | undefined;
}

export function describeEntrance({ origins = [], password, listen, world }: DaemonFacts): Entrance {
  const { hostnames, cors } = world.config.value;
  return {
    origins: [...origins, ...(cors?.allowedOrigins ?? [])],
    password,
    isOpenToOthers: !loopback.test(listen),
    // The name that it listens by may be asked for too.
    hostnames: hostnames === true || [...(hostnames ?? []), listen.replace(/:\d+$/, "")],
  };
}

/**
 * Anyone can have a domain name of their own lead to this machine, so only known names are accepted. Addresses in
 * numbers can't be misused like that.
 */
function isOwnHost(host: string, { isOpenToOthers, hostnames = [] }: Entrance): boolean {
  if (loopback.test(host) || hostnames === true) return true;
  const name = host.replace(/:\d+$/, "");
  return hostnames.includes(name) || (isOpenToOthers === true && isIP(name.replace(/^\[|\]$/g, "")) > 0);
}

/**
 * Who asks: the daemon's own page or a program, or a page from elsewhere, which has to know the password. Undefined for
 * requests that are refused. Any web page can open a socket to the loopback host, but its origin gives it away. A page
 * whose own domain name leads to this machine is recognized by the host that its request names.
 */
export function findVisitor(
  { headers }: Pick<IncomingMessage, "headers">,
  entrance: Entrance,
): "own" | "stranger" | undefined {
  const { host = "", origin } = headers;
  const { origins = [], password } = entrance;
  if (!isOwnHost(host, entrance)) return undefined;
  if (origin === undefined) return "own";
  const isKnown = [`http://${host}`, ...origins].some((known) => toLocalhost(known) === toLocalhost(origin));
  if (isKnown) return "own";
  return password ? "stranger" : undefined;
}
