import type { HostRuntimeSnapshot } from "@/host-runtime/connection/host-runtime-snapshot";
import type { HostConnection } from "@/host-runtime/hosts/host-connection";
import type { HostProfile } from "@/host-runtime/hosts/host-profile";
import { hostSupportsFeature, type ServerInfoStatusPayload } from "@/protocol/server-info";
import { formatDiagnosticSection, formatFailedSection, type DiagnosticCollection } from "./diagnostic-section";

const LATENCY_TIMEOUT_MS = 5000;

const connectionKinds: Record<HostConnection["type"], string> = {
  directTcp: "direct TCP",
  directSocket: "local socket",
  directPipe: "local pipe",
  remoteSsh: "SSH",
  relay: "relay",
};

export function describeConnectionKind(type: HostConnection["type"]): string {
  return connectionKinds[type];
}

interface HostState {
  host: HostProfile;
  snapshot: HostRuntimeSnapshot | null;
}

export function formatHostRuntimeSection({ host, snapshot }: HostState): string {
  const active = snapshot?.activeConnection;
  return formatDiagnosticSection(`Host: ${host.label}`, [
    { label: "Server ID", value: host.serverId },
    { label: "Status", value: snapshot?.connectionStatus ?? "not started" },
    { label: "Active connection", value: active ? describeConnectionKind(active.type) : "none" },
    // The time itself is forgotten with the connection.
    {
      label: "Last online",
      value: snapshot?.lastOnlineAt ?? (snapshot?.connectionEpoch ? "earlier in this run" : "never"),
    },
    { label: "Last error", value: snapshot?.lastError ?? "none" },
    { label: "Agent directory", value: snapshot?.agentDirectoryStatus ?? "unknown" },
    ...host.connections.map((connection, index) => ({
      label: `Connection ${index + 1}`,
      value: describeConnection(connection, snapshot),
    })),
  ]);
}

/** Without its address, since the report may be passed on. */
function describeConnection({ id, type }: HostConnection, snapshot: HostRuntimeSnapshot | null): string {
  const probe = snapshot?.probeByConnectionId.get(id);
  const parts = [
    describeConnectionKind(type),
    id === snapshot?.activeConnectionId ? "active" : "inactive",
    `probe=${probe?.status ?? "unknown"}`,
  ];
  if (probe?.status === "available") parts.push(`latency=${Math.round(probe.latencyMs)}ms`);
  return parts.join(", ");
}

export function formatServerInfoSection(serverInfo: ServerInfoStatusPayload | null): string {
  if (!serverInfo) return formatDiagnosticSection("Server info", [{ label: "Status", value: "not received" }]);
  const { serverId, hostname, version, desktopManaged, features = {} } = serverInfo;
  const isManaged = desktopManaged === undefined ? "unknown" : desktopManaged ? "yes" : "no";
  return formatDiagnosticSection("Server info", [
    { label: "Server ID", value: serverId },
    { label: "Hostname", value: hostname ?? "unknown" },
    { label: "Version", value: version ?? "unknown" },
    { label: "Desktop managed", value: isManaged },
    { label: "Features", value: Object.keys(features).toSorted().join(", ") || "none" },
  ]);
}

/** What is known of a host, and what it says of itself when it is there. */
export async function collectHostDiagnosticSections(
  host: HostProfile,
  snapshot: HostRuntimeSnapshot | null,
): Promise<DiagnosticCollection> {
  const sections = [formatHostRuntimeSection({ host, snapshot })];
  const say = (title: string, label: string, value: string) =>
    sections.push(formatDiagnosticSection(`${title}: ${host.label}`, [{ label, value }]));

  const client = snapshot?.connectionStatus === "online" ? snapshot.client : null;
  if (!client) {
    say("Host diagnostics", "Status", "host is not connected");
    return { sections, status: "done" };
  }
  try {
    const serverInfo = client.getLastServerInfoMessage();
    sections.push(formatServerInfoSection(serverInfo));
    const latency = await client.measureLatency({ timeoutMs: LATENCY_TIMEOUT_MS });
    say("Host latency", "Active RTT", `${Math.round(latency)}ms`);
    if (hostSupportsFeature(serverInfo, "daemonDiagnostics"))
      sections.push((await client.collectDiagnostics()).diagnostic);
    else say("Daemon diagnostics", "Status", "unsupported by this daemon");
    return { sections, status: "done" };
  } catch (error) {
    sections.push(formatFailedSection(`Host diagnostics: ${host.label}`, error));
    return { sections, status: "failed" };
  }
}
