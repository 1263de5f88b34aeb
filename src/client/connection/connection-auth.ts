import type { WSHelloMessage } from "../../protocol/frames.ts";
import { BEARER_HEADER_PREFIX, BEARER_PROTOCOL_PREFIX } from "../../protocol/wire/bearer-password.ts";
import type { DaemonAuthFailureReason } from "../errors.ts";
import type { DaemonTransportOptions } from "../transport/daemon-transport.ts";

export interface ConnectionCredentials {
  password?: string | undefined;
  /** An `Authorization` header, for when there is neither a token nor a password that fits into one. */
  authHeader?: string | undefined;
}

export interface ConnectionAuth extends Pick<DaemonTransportOptions, "headers" | "protocols"> {
  helloAuth?: WSHelloMessage["auth"];
}

/** How an attempt proves who is asking; a token of the desktop shell goes before the password. */
export function chooseConnectionAuth(credentials: ConnectionCredentials, token: string | undefined): ConnectionAuth {
  if (token) return { helloAuth: { kind: "localCredential", token }, headers: {} };
  const { password, authHeader } = credentials;
  const helloAuth = password ? { kind: "password" as const, password } : undefined;
  const bearer = compatibleBearerPassword(password);
  if (!bearer) return { helloAuth, headers: authHeader ? { Authorization: authHeader } : {} };
  const headers = { Authorization: BEARER_HEADER_PREFIX + bearer };
  return { helloAuth, headers, protocols: [BEARER_PROTOCOL_PREFIX + bearer] };
}

/** The password, when a header and a subprotocol can carry it: only characters of an HTTP token. */
function compatibleBearerPassword(password: string | undefined): string | undefined {
  return password && /^[\w!#$%&'*+\-.^`|~]+$/.test(password) ? password : undefined;
}

/** Older daemons refuse by the reason with which they close. */
export function authFailureFromLegacyClose(reason: string): DaemonAuthFailureReason | null {
  if (reason === "Password required") return "password_required";
  return reason === "Incorrect password" ? "incorrect_password" : null;
}
