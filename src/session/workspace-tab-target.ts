/** What a new agent starts from, such as the agent that it is forked from. */
export interface WorkspaceDraftTabSetup {
  provider: string;
  cwd: string;
  modeId: string | null;
  model: string | null;
  thinkingOptionId: string | null;
  featureValues: Record<string, unknown>;
}

/** What a tab of a workspace shows. */
export type WorkspaceTabTarget =
  | { kind: "draft"; draftId: string; setup?: WorkspaceDraftTabSetup }
  | { kind: "new_tab" | "changes_tree" | "files" | "pull_request" }
  | { kind: "agent"; agentId: string }
  | { kind: "provider_subagent"; parentAgentId: string; subagentId: string }
  | { kind: "terminal"; terminalId: string }
  | { kind: "browser"; browserId: string }
  | { kind: "file"; path: string; lineStart?: number; lineEnd?: number }
  | { kind: "working_diff"; focusPath?: string; focusRequestId?: string }
  | { kind: "setup"; workspaceId: string }
  | { kind: "commit_diff"; sha: string }
  | { kind: "plugin"; pluginId: string; panelId: string; context: "workspace" }
  | { kind: "plugin"; pluginId: string; panelId: string; context: "agent"; agentId: string };

/** Where a tab opens: in the pane in use when left out. */
export interface WorkspaceTabPlacement {
  mode: "pane";
  paneId: string;
}
