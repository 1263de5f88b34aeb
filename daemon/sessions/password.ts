import { createHash, timingSafeEqual } from "node:crypto";
import type { IncomingMessage } from "node:http";
import { BEARER_HEADER_PREFIX, BEARER_PROTOCOL_PREFIX } from "../../src/protocol/wire/bearer-password.ts";

const digest = (text: string) => createHash("sha256").update(text).digest();

/** Takes the same time whatever the difference is. */
export function isSamePassword(given: string, expected: string): boolean {
  return timingSafeEqual(digest(given), digest(expected));
}

/** The subprotocol that carries a password: the daemon has to select it, or the client hangs up. */
export function findBearerProtocol(protocols: Iterable<string>): string | undefined {
  return [...protocols].find((protocol) => protocol.startsWith(BEARER_PROTOCOL_PREFIX));
}

/** The password that came with the request for the socket, for clients whose hello has none. */
export function readBearerPassword({ headers }: IncomingMessage, protocol: string): string | undefined {
  if (protocol.startsWith(BEARER_PROTOCOL_PREFIX)) return protocol.slice(BEARER_PROTOCOL_PREFIX.length);
  const header = headers.authorization;
  return header?.startsWith(BEARER_HEADER_PREFIX) ? header.slice(BEARER_HEADER_PREFIX.length) : undefined;
}
