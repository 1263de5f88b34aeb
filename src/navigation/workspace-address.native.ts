/** A phone has no address bar. */
export function stripHostWorkspaceRouteEchoSearchFromBrowserUrl(): void {}
/**
 * Takes the route like its web counterpart, so shared callers can pass one on either platform.
 */
export function replaceBrowserRouteWithCanonicalHostWorkspaceRoute(_route: string): void {}
export function stripHostWorkspaceRouteEchoSearchFromBrowserUrlAfterCommit(): void {}
export function stripOpenSearchParamFromBrowserUrl(): void {}
