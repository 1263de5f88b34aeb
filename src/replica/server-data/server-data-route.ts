import type { CheckoutDiffCompare } from "@/protocol/checkout-records";

interface Route {
  /** While false, nothing is wanted of the host. */
  enabled: boolean;
  serverId: string;
  cwd: string;
}

interface CheckoutDiffRoute extends Route {
  domain: "checkoutDiff";
  /** Queries of the same id share what the host sends. */
  subscriptionId: string;
  compare: CheckoutDiffCompare;
}

interface WorkspaceTerminalsRoute extends Route {
  domain: "workspaceTerminals";
  workspaceId?: string;
}

/** Tells which pushes of a host keep a query current. */
export type ServerDataRoute = CheckoutDiffRoute | WorkspaceTerminalsRoute;

declare module "@tanstack/query-core" {
  interface Register {
    queryMeta: { serverData?: ServerDataRoute };
  }
}

/** The `meta` of a query that holds a checkout's diff. */
export const checkoutDiffPushRoute = (route: Omit<CheckoutDiffRoute, "domain">) => ({
  serverData: { ...route, domain: "checkoutDiff" as const },
});

/** The `meta` of a query that holds a workspace's terminals. */
export const workspaceTerminalsPushRoute = ({ workspaceId, ...route }: Omit<WorkspaceTerminalsRoute, "domain">) => ({
  serverData: { ...route, ...(workspaceId && { workspaceId }), domain: "workspaceTerminals" as const },
});

/** Equal for queries that want the same things of the same host. */
export function routeKey(route: ServerDataRoute): string {
  const { domain, serverId, cwd } = route;
  if (domain === "workspaceTerminals") return JSON.stringify([domain, serverId, cwd, route.workspaceId]);
  const { mode, baseRef, ignoreWhitespace = false } = route.compare;
  return JSON.stringify([domain, serverId, cwd, route.subscriptionId, mode, baseRef, ignoreWhitespace]);
}
