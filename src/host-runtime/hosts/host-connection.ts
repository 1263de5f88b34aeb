import { z } from "zod";
import { normalizeHostPort, normalizeLoopbackToLocalhost } from "../addresses/endpoint";
import { DEFAULT_SSH_DAEMON_PORT, validatePort, validateSshHost, type SshTarget } from "../addresses/ssh-target";

const HostAddressSchema = z.discriminatedUnion("type", [
  /** Without TLS unless it says so. */
  z.object({ type: z.literal("directTcp"), endpoint: z.string(), useTls: z.boolean().optional() }),
  z.object({ type: z.literal("directSocket"), path: z.string() }),
  z.object({ type: z.literal("directPipe"), path: z.string() }),
  z.object({
    type: z.literal("remoteSsh"),
    host: z.string(),
    sshPort: z.number().optional(),
    daemonPort: z.number().optional(),
  }),
  z.object({
    type: z.literal("relay"),
    relayEndpoint: z.string(),
    /** When left out, the relay's endpoint decides. */
    useTls: z.boolean().optional(),
    daemonPublicKeyB64: z.string(),
  }),
]);
export type HostAddress = z.infer<typeof HostAddressSchema>;

/** One way to reach a daemon. Its id follows from its address: see `createHostConnection`. */
export type HostConnection = HostAddress & { id: string };

function deriveConnectionId(address: HostAddress): string {
  switch (address.type) {
    case "directTcp":
      return `direct:${address.endpoint}`;
    case "directSocket":
      return `socket:${address.path}`;
    case "directPipe":
      return `pipe:${address.path}`;
    case "remoteSsh":
      return `ssh:${encodeURIComponent(address.host)}:${address.sshPort ?? ""}:${address.daemonPort ?? ""}`;
    case "relay":
      return `${address.useTls ? "relay:wss" : "relay"}:${address.relayEndpoint}`;
  }
}

/** For an address in its normal form: the same address always gives the same id. */
export function createHostConnection(address: HostAddress): HostConnection {
  return { id: deriveConnectionId(address), ...address };
}

export function createRemoteSshHostConnection({ host, sshPort, daemonPort }: SshTarget): HostConnection {
  const hasDaemonPort = daemonPort !== undefined && daemonPort !== DEFAULT_SSH_DAEMON_PORT;
  return createHostConnection({
    type: "remoteSsh",
    host: validateSshHost(host),
    ...(sshPort !== undefined && { sshPort: validatePort(sshPort, "SSH port") }),
    ...(hasDaemonPort && { daemonPort: validatePort(daemonPort, "Daemon port") }),
  });
}

function createLocalConnection(type: "directSocket" | "directPipe", path: string): HostConnection | null {
  return path.trim() ? createHostConnection({ type, path: path.trim() }) : null;
}

function createListeningConnection(endpoint: string, useTls?: boolean): HostConnection {
  return createHostConnection({
    type: "directTcp",
    endpoint: normalizeLoopbackToLocalhost(normalizeHostPort(endpoint)),
    ...(useTls !== undefined && { useTls }),
  });
}

/** Null for what is no connection, or one that can't be used. */
export function normalizeStoredConnection(stored: unknown): HostConnection | null {
  const address = HostAddressSchema.safeParse(stored).data;
  try {
    switch (address?.type) {
      case "directTcp":
        return createListeningConnection(address.endpoint, address.useTls ?? false);
      case "directSocket":
      case "directPipe":
        return createLocalConnection(address.type, address.path);
      case "remoteSsh":
        return createRemoteSshHostConnection(address);
      case "relay": {
        const daemonPublicKeyB64 = address.daemonPublicKeyB64.trim();
        const relayEndpoint = normalizeHostPort(address.relayEndpoint);
        return daemonPublicKeyB64 ? createHostConnection({ ...address, relayEndpoint, daemonPublicKeyB64 }) : null;
      }
      case undefined:
        return null;
    }
  } catch {
    return null;
  }
}

/** Reads where a daemon says that it listens; null when that names nothing that can be reached. */
export function connectionFromListen(listen: string): HostConnection | null {
  const text = listen.trim();
  if (!text) return null;
  if (text.startsWith("pipe://")) return createLocalConnection("directPipe", text.slice("pipe://".length));
  if (text.startsWith("unix://")) return createLocalConnection("directSocket", text.slice("unix://".length));
  if (text.startsWith("\\\\.\\pipe\\")) return createLocalConnection("directPipe", text);
  if (text.startsWith("/")) return createLocalConnection("directSocket", text);
  try {
    return createListeningConnection(text);
  } catch {
    return null;
  }
}

/**
 * Equal ids are not enough: they say nothing about a direct connection's TLS, nor about a relay's key or whether its
 * TLS was chosen.
 */
export function hostConnectionEquals(one: HostConnection, other: HostConnection): boolean {
  if (one.id !== other.id) return false;
  if (one.type === "directTcp" && other.type === "directTcp") return !one.useTls === !other.useTls;
  if (one.type !== "relay" || other.type !== "relay") return one.type === other.type;
  return one.useTls === other.useTls && one.daemonPublicKeyB64 === other.daemonPublicKeyB64;
}
