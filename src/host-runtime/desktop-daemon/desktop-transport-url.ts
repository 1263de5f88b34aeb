/*
 * Writes a transport target as a URL and reads it back, so that it fits where a client expects an
 * address. The host part holds the transport type and the query holds the rest: a path for sockets
 * and pipes, or a host with optional ports for SSH. Reading validates and throws on anything
 * unusable.
 */
import { validatePort, validateSshHost } from "../addresses/ssh-target";
import type { DesktopDaemonTransportTarget } from "../clients/client-config";

/**
 * Keeps its colon because `URL.protocol` includes one.
 */
const scheme = "ruvak+desktop:";

/** Names a way through the desktop shell where a client's configuration wants an address. */
export function buildDesktopDaemonTransportUrl(target: DesktopDaemonTransportTarget): string {
  const query = new URLSearchParams();
  if (target.transportType === "ssh") {
    query.set("host", target.host);
    if (target.sshPort !== undefined) query.set("port", String(target.sshPort));
    if (target.daemonPort !== undefined) query.set("daemonPort", String(target.daemonPort));
  } else {
    query.set("path", target.transportPath);
  }
  return `${scheme}//${target.transportType}?${query}`;
}

/**
 * Throws whatever the validators throw, which the caller wraps. A port missing from the query gets
 * no key in the target, so the choice of a default is left to others.
 */
function readSshTarget(query: URLSearchParams): DesktopDaemonTransportTarget {
  const sshPort = query.get("port");
  const daemonPort = query.get("daemonPort");
  return {
    transportType: "ssh",
    host: validateSshHost(query.get("host") ?? ""),
    ...(sshPort !== null && { sshPort: validatePort(sshPort, "SSH port") }),
    ...(daemonPort !== null && { daemonPort: validatePort(daemonPort, "Daemon port") }),
  };
}

export function parseDesktopDaemonTransportUrl(text: string): DesktopDaemonTransportTarget {
  const url = new URL(text);
  if (url.protocol !== scheme) throw new Error(`Unsupported desktop transport URL: ${text}`);
  const { host: transportType, searchParams: query } = url;
  if (transportType === "ssh") {
    try {
      return readSshTarget(query);
    } catch (cause) {
      // The message names the whole address, while `cause` keeps which part was refused.
      throw new Error(`Invalid SSH transport target: ${text}`, { cause });
    }
  }
  // A blank path becomes an empty string and falls through to the error below.
  const transportPath = query.get("path")?.trim();
  if (transportPath && (transportType === "socket" || transportType === "pipe")) {
    return { transportType, transportPath };
  }
  throw new Error(`Invalid desktop transport target: ${text}`);
}
