import { decodeWorkspaceIdFromPathSegment, encodeWorkspaceIdForPathSegment } from "./path-segment";

/** The host's own address, which goes on to its last workspace. */
export function buildHostRootRoute(serverId: string) {
  return `/h/${encodeURIComponent(serverId)}` as const;
}

export function buildHostWorkspaceRoute(serverId: string, workspaceId: string) {
  return `${buildHostRootRoute(serverId)}/workspace/${encodeWorkspaceIdForPathSegment(workspaceId)}` as const;
}

/** Has the workspace open a tab as soon as it can: see `parseWorkspaceOpenIntent`. */
export function buildHostWorkspaceOpenRoute(serverId: string, workspaceId: string, intent: string) {
  return `${buildHostWorkspaceRoute(serverId, workspaceId)}?open=${encodeURIComponent(intent)}` as const;
}

/** For an agent whose workspace is not known yet. */
export function buildHostAgentDetailRoute(serverId: string, agentId: string) {
  return `${buildHostRootRoute(serverId)}/agent/${encodeURIComponent(agentId)}` as const;
}

/** The router's own pathname is decoded already, so it may hold a lone percent sign. */
function decodeServerId(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}

/** Null outside the hosts' addresses. */
export function parseServerIdFromPathname(pathname: string): string | null {
  const segment = /^\/h\/([^/]+)/.exec(pathname)?.[1];
  return segment === undefined ? null : decodeServerId(segment);
}

/** Null for every address but a workspace's. */
export function parseHostWorkspaceRouteFromPathname(
  pathname: string,
): { serverId: string; workspaceId: string } | null {
  const [, server, segment] = /^\/h\/([^/]+)\/workspace\/([^/]+)\/?$/.exec(pathname) ?? [];
  const workspaceId = segment === undefined ? null : decodeWorkspaceIdFromPathSegment(segment);
  return server === undefined || workspaceId === null ? null : { serverId: decodeServerId(server), workspaceId };
}

/** The router repeats a workspace's ids in the search; this takes them out of the address again. */
export function stripHostWorkspaceRouteEchoSearch(route: string): string {
  const [, pathname = "", search, hash = ""] = /^([^?#]*)\?([^#]*)(.*)$/s.exec(route) ?? [];
  const ids = parseHostWorkspaceRouteFromPathname(pathname);
  if (search === undefined || !ids) return route;
  const { serverId, workspaceId } = ids;
  const echoes = new Map([
    ["serverId", [serverId]],
    ["workspaceId", [workspaceId, encodeWorkspaceIdForPathSegment(workspaceId)]],
  ]);
  const parts = search.split("&");
  const kept = parts.filter((part) => {
    const [[name, value] = ["", ""]] = new URLSearchParams(part);
    return !echoes.get(name)?.includes(value);
  });
  if (kept.length === parts.length) return route;
  return pathname + (kept.length > 0 ? `?${kept.join("&")}` : "") + hash;
}
