import { router } from "expo-router";
import { useHosts } from "@/host-runtime/use-hosts";
import { useActiveWorkspaceSelection } from "@/replica/opening-workspaces/last-workspace";
import { useWorkspace } from "@/replica/workspace/use-workspaces";
import { useHostFeature } from "@/session/host-features";
import { useKeyboardActionHandler } from "@/ui/keyboard/use-keyboard-action-handler";
import { resolveActiveWorktreeNewRoute, resolveGlobalNewWorkspaceRoute } from "./new-workspace-routes";

type Route = ReturnType<typeof resolveGlobalNewWorkspaceRoute>;

/** An action without a route is left to other handlers. */
function useRouteAction(route: Route, handlerId: string, action: string): void {
  useKeyboardActionHandler({
    handlerId,
    actions: [action],
    priority: 0,
    enabled: route !== null,
    handle(): boolean {
      if (route) router.navigate(route);
      return route !== null;
    },
  });
}

function useWorkspaceOnScreen() {
  const selection = useActiveWorkspaceSelection();
  const serverId = selection?.serverId ?? null;
  return { serverId, workspace: useWorkspace(serverId, selection?.workspaceId) };
}

/** Another worktree of the project on screen. */
function useActiveWorktreeNewAction(): void {
  useRouteAction(resolveActiveWorktreeNewRoute(useWorkspaceOnScreen()), "worktree-new-active", "worktree.new");
}

/** A new workspace, from anywhere in the app. */
function useGlobalNewWorkspaceAction(): void {
  const onScreen = useWorkspaceOnScreen();
  const hasWorkspaceMultiplicity = useHostFeature(onScreen.serverId, "workspaceMultiplicity");
  const hasHosts = useHosts().length > 0;
  const route = resolveGlobalNewWorkspaceRoute({ ...onScreen, hasHosts, hasWorkspaceMultiplicity });
  useRouteAction(route, "workspace-new-global", "workspace.new");
}

/** Carries out "new workspace" and "new worktree", wherever they are asked for. */
export function NewWorkspaceActions() {
  useActiveWorktreeNewAction();
  useGlobalNewWorkspaceAction();
  return null;
}
