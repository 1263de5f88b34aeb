import { router } from "expo-router";
import { useHosts } from "@/host-runtime/use-hosts";
import { useActiveWorkspaceSelection } from "@/replica/workspace/go-to-workspace";
import { useWorkspace } from "@/replica/workspace/use-workspaces";
import { useHostFeature } from "@/session/host-features";
import { resolveActiveWorktreeNewRoute, resolveGlobalNewWorkspaceRoute } from "./new-workspace-routes";

type Route = ReturnType<typeof resolveGlobalNewWorkspaceRoute>;

/** What the keyboard's dispatcher is given: an action without a route is left to others. */
function leadTo(route: Route, handlerId: string, action: string) {
  return {
    handlerId,
    actions: [action],
    priority: 0,
    enabled: route !== null,
    handle(): boolean {
      if (route) router.navigate(route);
      return route !== null;
    },
  };
}

function useWorkspaceOnScreen() {
  const selection = useActiveWorkspaceSelection();
  const serverId = selection?.serverId ?? null;
  return { serverId, workspace: useWorkspace(serverId, selection?.workspaceId) };
}

/** Another worktree of the project on screen. */
export function useActiveWorktreeNewAction() {
  return leadTo(resolveActiveWorktreeNewRoute(useWorkspaceOnScreen()), "worktree-new-active", "worktree.new");
}

/** A new workspace, from anywhere in the app. */
export function useGlobalNewWorkspaceAction() {
  const onScreen = useWorkspaceOnScreen();
  const hasWorkspaceMultiplicity = useHostFeature(onScreen.serverId, "workspaceMultiplicity");
  const hasHosts = useHosts().length > 0;
  const route = resolveGlobalNewWorkspaceRoute({ ...onScreen, hasHosts, hasWorkspaceMultiplicity });
  return leadTo(route, "workspace-new-global", "workspace.new");
}
