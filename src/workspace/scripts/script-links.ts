/*
 * Works out the addresses at which a running service can be opened. Each route kind gets at most
 * one candidate, built from the script's proxy addresses or from its port and the connection to
 * the host. The candidates are then taken in order of preference, missing and repeated ones drop
 * out, and the first one left is the primary.
 */
import { readUrl } from "@/base/read-url";
import type { ActiveConnection } from "@/host-runtime/connection/connection-machine";
import { isLoopbackHost, parseHostPort } from "@/host-runtime/addresses/endpoint";
import type { WorkspaceScriptPayload } from "@/protocol/workspace-records";

/**
 * The order is the preference: moving an entry changes which target is primary and under which
 * kind a shared address is listed.
 */
export const SERVICE_ROUTE_KINDS = ["public", "ruvak", "direct"] as const;
/** By way of a public address, of one that can be remembered, or straight to the service's port. */
export type ServiceRouteKind = (typeof SERVICE_ROUTE_KINDS)[number];

export interface ServiceLinkTarget {
  kind: ServiceRouteKind;
  url: string;
  /** The address without "http://". */
  label: string;
}

export interface WorkspaceScriptLink {
  targets: readonly ServiceLinkTarget[];
  primary: ServiceLinkTarget | undefined;
}

type Script = Pick<
  WorkspaceScriptPayload,
  "type" | "lifecycle" | "port" | "proxyUrl" | "localProxyUrl" | "publicProxyUrl"
>;

/** Whether only the service's own machine can open the address. */
function isLocalOnly(url: string | null): boolean {
  const hostname = url === null ? undefined : readUrl(url)?.hostname;
  // A missing or unreadable address counts as local, so it can't become the public route.
  if (!hostname) return true;
  return isLoopbackHost(hostname) || hostname.endsWith(".localhost");
}

function findDirectHost(connection: Pick<ActiveConnection, "type" | "endpoint"> | null): string {
  if (connection?.type !== "directTcp") return "localhost";
  try {
    const { host, isIpv6 } = parseHostPort(connection.endpoint);
    if (isLoopbackHost(host)) return "localhost";
    return isIpv6 ? `[${host}]` : host;
  } catch {
    return "localhost";
  }
}

/** Where a running service can be reached, the best way first. */
export function resolveWorkspaceScriptLink({
  script,
  activeConnection,
}: {
  script: Script;
  activeConnection: Pick<ActiveConnection, "type" | "endpoint"> | null;
}): WorkspaceScriptLink {
  if (script.type !== "service" || script.lifecycle !== "running") return { targets: [], primary: undefined };
  const { port, proxyUrl, localProxyUrl, publicProxyUrl } = script;
  const urls: Record<ServiceRouteKind, string | null> = {
    public: publicProxyUrl || (isLocalOnly(proxyUrl) ? null : proxyUrl),
    ruvak: localProxyUrl || (isLocalOnly(proxyUrl) ? proxyUrl : null),
    direct: port === null ? null : `http://${findDirectHost(activeConnection)}:${port}`,
  };
  const targets: ServiceLinkTarget[] = [];
  for (const kind of SERVICE_ROUTE_KINDS) {
    const url = urls[kind];
    if (url && targets.every((target) => target.url !== url))
      targets.push({ kind, url, label: url.replace(/^https?:\/\//, "") });
  }
  return { targets, primary: targets[0] };
}
