import { hostedRelayEndpoint } from "@/device/build-flavour";

export interface HostPort {
  /** Without brackets. */
  host: string;
  port: number;
  isIpv6: boolean;
}

/** Throws for a text that does not name exactly a host and a port: an endpoint becomes part of an address to dial. */
export function parseHostPort(endpoint: string): HostPort {
  const text = endpoint.trim();
  const port = Number(/^[^/\\?#@]+:(\d+)$/.exec(text)?.[1]);
  try {
    if (!(port > 0)) throw new Error("There is no port");
    const { hostname } = new URL(`ws://${text}`);
    const isIpv6 = hostname.startsWith("[");
    return { host: isIpv6 ? hostname.slice(1, -1) : hostname, port, isIpv6 };
  } catch (error) {
    throw new Error(`"${text}" is not an address such as localhost:6767.`, { cause: error });
  }
}

export function formatHostPort({ host, port, isIpv6 }: HostPort): string {
  return `${isIpv6 ? `[${host}]` : host}:${port}`;
}

/** The one way in which an endpoint is written, so that the same address is never kept twice. */
export function normalizeHostPort(text: string): string {
  return formatHostPort(parseHostPort(text));
}

const loopbackHosts = new Set(["localhost", "127.0.0.1", "::1", "[::1]"]);

/** Whether the host is the very machine that asks, so that nothing crosses a network. */
export function isLoopbackHost(host: string): boolean {
  return loopbackHosts.has(host.toLowerCase());
}

export function normalizeLoopbackToLocalhost(endpoint: string): string {
  const { host, port } = parseHostPort(endpoint);
  return isLoopbackHost(host) ? `localhost:${port}` : endpoint;
}

export function buildDaemonWebSocketUrl(endpoint: string, { useTls = false }: { useTls?: boolean } = {}): string {
  return `${useTls ? "wss" : "ws"}://${endpoint}/ws`;
}

/** Whether a relay is reached over TLS, where that was not given. */
export function shouldUseTlsForDefaultHostedRelay(endpoint: string): boolean {
  return endpoint === hostedRelayEndpoint;
}
