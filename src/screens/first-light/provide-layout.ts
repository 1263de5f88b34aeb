import { provideWorkspaceLayout } from "@/replica/workspace/go-to-workspace";
import { showAgent } from "./shown-agents";

/** Opening an agent's tab shows the agent. Other tabs have no place yet. */
export function provideFirstLightLayout(): void {
  provideWorkspaceLayout({
    isWorkspaceLayoutHydrated: () => true,
    subscribe: () => () => {},
    openTab({ workspaceKey, target }) {
      if (target.kind === "agent") showAgent(workspaceKey, target.agentId);
    },
    showExplorerSidebar: () => null,
  });
}
