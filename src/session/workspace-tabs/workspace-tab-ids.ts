import type { WorkspaceTabTarget } from "./workspace-tab-target.ts";

/** With their lengths before them, so that no two lists of ids ever read the same. */
const joinIds = (...ids: string[]) => ids.map((id) => `${id.length}_${id}`).join("_");

/** The id of the one tab that shows the target, wherever it stands. */
export function buildDeterministicWorkspaceTabId(target: WorkspaceTabTarget): string {
  switch (target.kind) {
    case "new_tab":
      throw new Error("New tabs do not have deterministic target identities");
    case "draft":
      return target.draftId;
    case "agent":
      return `agent_${target.agentId}`;
    case "provider_subagent":
      return `provider_subagent_${joinIds(target.parentAgentId, target.subagentId)}`;
    case "terminal":
      return `terminal_${target.terminalId}`;
    case "browser":
      return `browser_${target.browserId}`;
    case "setup":
      return `setup_${target.workspaceId}`;
    case "commit_diff":
      return `commit_diff_${target.sha}`;
    case "file":
      return `file_${target.path}`;
    case "plugin":
      return target.context === "workspace"
        ? `plugin_workspace_${joinIds(target.pluginId, target.panelId)}`
        : `plugin_agent_${joinIds(target.pluginId, target.panelId, target.agentId)}`;
    default:
      return target.kind;
  }
}

/** Names the thing that a tab shows: two tabs with the same key show the same one, perhaps at other lines. */
export function panelResourceKey(target: WorkspaceTabTarget): string {
  // A draft chooses its own id, which may look like that of any tab.
  return target.kind === "new_tab" ? target.kind : `${target.kind}:${buildDeterministicWorkspaceTabId(target)}`;
}
