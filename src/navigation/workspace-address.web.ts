import { stripHostWorkspaceRouteEchoSearch } from "./host-routes";

function replaceAddress(route: string): void {
  // The router finds its own entry again by the state.
  window.history.replaceState(window.history.state, "", route);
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

/** The address bar without the tab that it has asked for. */
export function stripOpenSearchParamFromBrowserUrl(): void {
  const url = new URL(window.location.href);
  if (!url.searchParams.has("open")) return;
  url.searchParams.delete("open");
  replaceBrowserRouteWithCanonicalHostWorkspaceRoute(url.pathname + url.search + url.hash);
}
