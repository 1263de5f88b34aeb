import { router, type Href } from "expo-router";

interface NavigationContainer {
  getCurrentRoute(): { name: string } | undefined;
}

/** Screens that only pass on to another: going back must not lead to them. */
const passages = new Set(["index", "h/[serverId]/index", "h/[serverId]/agent/[agentId]", "agent/[agentId]"]);

let container: NavigationContainer | null = null;

/** Gives what takes it back. */
export function registerWorkspaceRouteNavigationRef(navigation: NavigationContainer | null): () => void {
  container = navigation;
  return () => {
    if (container === navigation) container = null;
  };
}

/** Shows a workspace's address, from anywhere in the app. */
export function navigateToHostWorkspaceRoute(route: Href): void {
  const current = container?.getCurrentRoute()?.name;
  if (current && passages.has(current)) router.replace(route);
  else router.navigate(route);
}
