import { formatHostPort, parseHostPort, type HostPort } from "./endpoint";

/** A direct connection in one line of text, such as "tcp://localhost:6767?ssl=true". */
export interface DirectConnectionUri extends HostPort {
  useTls: boolean;
  password?: string;
}

export function parseConnectionUri(text: string): DirectConnectionUri {
  const [, endpoint, query] = /^tcp:\/\/([^/?]+)\/?(?:\?(.*))?$/i.exec(text.trim()) ?? [];
  if (!endpoint) throw new Error("This is not a connection such as tcp://localhost:6767?ssl=true.");
  const options = new URLSearchParams(query);
  const password = options.get("password");
  return { ...parseHostPort(endpoint), useTls: options.get("ssl") === "true", ...(password && { password }) };
}

/** For people to read: without the password. */
export function serializeConnectionUri(uri: DirectConnectionUri): string {
  return serializeConnectionUriForStorage({ ...uri, password: "" });
}

/** Reads back to the same connection. Holds the password in clear: never show, store or log it. */
export function serializeConnectionUriForStorage({ useTls, password, ...address }: DirectConnectionUri): string {
  const options = new URLSearchParams({ ...(useTls && { ssl: "true" }), ...(password && { password }) }).toString();
  return `tcp://${formatHostPort(address)}${options && `?${options}`}`;
}
