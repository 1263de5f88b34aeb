/*
 * Finds the selected workspace in the path, and falls back on the route parameters only while the
 * path is empty or "/".
 */
import { parseHostWorkspaceRouteFromPathname } from "@/navigation/host-routes";
import { decodeWorkspaceIdFromPathSegment } from "@/navigation/path-segment";
import type { LastWorkspaceSelection } from "./last-workspace-selection";

type RouteParam = string | string[] | undefined;

function getParamValue(param: RouteParam): string {
  return (Array.isArray(param) ? param[0] : param)?.trim() ?? "";
}

/** The workspace that an address shows. */
export function parseActiveWorkspaceSelection({
  pathname,
  params,
}: {
  pathname: string;
  params: { serverId?: RouteParam; workspaceId?: RouteParam };
}): LastWorkspaceSelection | null {
  const selection = parseHostWorkspaceRouteFromPathname(pathname);
  // Any other path is final, even when it names no workspace: at "/settings" the parameters of an
  // earlier screen must not count.
  if (selection || (pathname && pathname !== "/")) return selection;
  const serverId = getParamValue(params.serverId);
  const segment = getParamValue(params.workspaceId);
  // An empty segment skips the decoding and ends as null below.
  const workspaceId = segment && decodeWorkspaceIdFromPathSegment(segment);
  return serverId && workspaceId ? { serverId, workspaceId } : null;
}
