import { stripHostWorkspaceRouteEchoSearch } from "./host-routes";

function replaceAddress(route: string): void {
  window.history.replaceState(null, "", route);
}

/** The address bar without what the router repeats of a workspace's address. */
export function stripHostWorkspaceRouteEchoSearchFromBrowserUrl(): void {
  const { pathname, search, hash } = window.location;
  const route = pathname + search + hash;
  const stripped = stripHostWorkspaceRouteEchoSearch(route);
  if (stripped !== route) replaceAddress(stripped);
}

export function replaceBrowserRouteWithCanonicalHostWorkspaceRoute(route: string): void {
  replaceAddress(stripHostWorkspaceRouteEchoSearch(route));
}

/** Once the router has written the address that it goes to. */
export function stripHostWorkspaceRouteEchoSearchFromBrowserUrlAfterCommit(): void {
  setTimeout(stripHostWorkspaceRouteEchoSearchFromBrowserUrl, 0);
}
