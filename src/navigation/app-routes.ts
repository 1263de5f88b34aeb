/** Where a person without a host begins. */
export const WELCOME_ROUTE = "/welcome";

export function buildOpenProjectRoute() {
  return "/open-project" as const;
}

export function buildSessionsRoute() {
  return "/sessions" as const;
}

export function buildSchedulesRoute() {
  return "/schedules" as const;
}

/** The phone's camera reads a host's code. Where that leads follows from where the person came from. */
export function buildPairScanRoute(source: "onboarding" | "settings") {
  return `/pair-scan?source=${source}` as const;
}

/** What the new-workspace screen starts with. */
export interface NewWorkspaceOrigin {
  serverId: string;
  sourceDirectory?: string | undefined;
  displayName?: string | undefined;
  projectId?: string | undefined;
  draftId?: string | undefined;
}

export function buildNewWorkspaceRoute(origin?: NewWorkspaceOrigin) {
  if (!origin) return "/new" as const;
  const { serverId, sourceDirectory, displayName, projectId, draftId } = origin;
  const search = Object.entries({ serverId, dir: sourceDirectory, name: displayName, projectId, draftId })
    .flatMap(([name, value]) => (value === undefined ? [] : `${name}=${encodeURIComponent(value)}`))
    .join("&");
  return `/new?${search}` as const;
}
