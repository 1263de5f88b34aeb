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

/** Anyone can have a name of their own lead here, so a name has to be a known one. An address of numbers can't lie. */
function isOwnHost(host: string, { isOpenToOthers, hostnames = [] }: Entrance): boolean {
  if (loopback.test(host) || hostnames === true) return true;
  const name = host.replace(/:\d+$/, "");
  return hostnames.includes(name) || (isOpenToOthers === true && isIP(name.replace(/^\[|\]$/g, "")) > 0);
}

/**
 * Who asks: the daemon's own page or a program, or a page from elsewhere, which has to know the password. Undefined for
 * requests that are refused. Any web page can open a socket to the loopback host, but its origin tells; one that has
 * its own name lead here is found out by the host that it asks for.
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
