/** What to show of a call of one of the daemon's own tools. */
export interface RuvakToolDetailSpec {
  /** The input that is prose, and no field. */
  promptField?: string;
  /** The inputs to show first, in this order. */
  inputOrder?: string[];
  /** The only results to show, in this order; all of them when there is no list. */
  outputFields?: string[];
}

const keys = (list: string) => list.split(" ");

const AGENT_INPUT_ORDER = keys(
  "title agentId provider workspaceId cwd sessionMode modeId background notifyOnFinish settings labels",
);
const SCHEDULE_INPUT_ORDER = keys("name id cron timezone provider cwd isolation maxRuns expiresIn clearExpires");
const BROWSER_INPUT_ORDER = keys(
  "browserId url ref sourceRef targetRef value text key button doubleClick modifiers filePaths fullPage maxEntries " +
    "timeoutMs deltaX deltaY width height function",
);

const specs: [tools: string, spec: RuvakToolDetailSpec][] = [
  [
    "create_workspace",
    {
      inputOrder: keys(
        "title workspaceId projectId isolation path mode worktreeSlug branchName baseBranch branch prNumber forge",
      ),
      outputFields: keys("workspaceId projectId"),
    },
  ],
  [
    "archive_workspace",
    { inputOrder: keys("workspaceId"), outputFields: keys("workspaceId archivedAgentIds removedDirectory") },
  ],
  ["rename_workspace", { inputOrder: keys("title workspaceId") }],
  [
    "create_agent",
    {
      promptField: "initialPrompt",
      inputOrder: AGENT_INPUT_ORDER,
      outputFields: keys("agentId status currentModeId cwd"),
    },
  ],
  [
    "send_agent_prompt",
    { promptField: "prompt", inputOrder: AGENT_INPUT_ORDER, outputFields: keys("status lastMessage permission") },
  ],
  ["update_agent", { inputOrder: AGENT_INPUT_ORDER }],
  ["get_agent_status cancel_agent archive_agent kill_agent", { inputOrder: keys("agentId") }],
  ["list_agents", { inputOrder: keys("cwd statuses sinceHours limit includeArchived") }],
  ["get_agent_activity", { inputOrder: keys("agentId limit") }],
  ["set_agent_mode", { inputOrder: keys("agentId modeId") }],
  ["list_workspace_scripts", { inputOrder: keys("workspaceId") }],
  ["start_workspace_script stop_workspace_script", { inputOrder: keys("workspaceId scriptName") }],
  ["list_terminals", { inputOrder: keys("cwd all") }],
  ["create_terminal", { inputOrder: keys("cwd workspaceId name command") }],
  ["kill_terminal", { inputOrder: keys("terminalId") }],
  ["capture_terminal", { inputOrder: keys("terminalId lines") }],
  ["send_terminal_keys", { inputOrder: keys("terminalId keys literal") }],
  [
    "create_schedule create_heartbeat",
    {
      promptField: "prompt",
      inputOrder: SCHEDULE_INPUT_ORDER,
      outputFields: keys("id status nextRunAt expiresAt"),
    },
  ],
  ["update_schedule", { promptField: "prompt", inputOrder: SCHEDULE_INPUT_ORDER }],
  [
    "delete_heartbeat inspect_schedule pause_schedule resume_schedule delete_schedule schedule_logs run_schedule_once",
    { inputOrder: keys("id") },
  ],
  ["list_models", { inputOrder: keys("provider") }],
  ["inspect_provider", { inputOrder: keys("provider cwd settings") }],
  ["respond_to_permission", { inputOrder: keys("agentId requestId response") }],
  [
    "browser_new_tab browser_snapshot browser_click browser_fill browser_wait browser_type browser_keypress " +
      "browser_navigate browser_back browser_forward browser_reload browser_screenshot browser_upload browser_hover " +
      "browser_select browser_drag browser_logs browser_evaluate browser_scroll browser_resize browser_close_tab",
    { inputOrder: BROWSER_INPUT_ORDER },
  ],
];

/** By the name that the tool has among the daemon's own. A tool that is not listed shows all it has, alphabetically. */
export const RUVAK_TOOL_DETAIL_SPECS: ReadonlyMap<string, RuvakToolDetailSpec> = new Map(
  specs.flatMap(([tools, spec]) => keys(tools).map((tool) => [tool, spec] as const)),
);

/** Keys that read better than their own words. */
export const RUVAK_FIELD_LABELS: ReadonlyMap<string, string> = new Map(
  Object.entries({
    agentId: "Agent",
    archivedAgentIds: "Archived agents",
    baseBranch: "Base branch",
    branchName: "New branch",
    browserId: "Browser tab",
    clearExpires: "Clear expiry",
    currentModeId: "Current mode",
    cwd: "Working directory",
    deltaX: "Horizontal delta",
    deltaY: "Vertical delta",
    doubleClick: "Double click",
    expiresIn: "Expires in",
    expiresAt: "Expires",
    filePaths: "Files",
    fullPage: "Full page",
    initialPrompt: "Prompt",
    id: "ID",
    lastMessage: "Last message",
    maxEntries: "Maximum entries",
    maxRuns: "Maximum runs",
    modeId: "Mode",
    newMode: "New mode",
    nextRunAt: "Next run",
    notifyOnFinish: "Notify on finish",
    prNumber: "Change request",
    projectId: "Project",
    removedDirectory: "Removed directory",
    requestId: "Request",
    scriptName: "Script",
    sessionMode: "Session mode",
    sinceHours: "Since (hours)",
    sourceRef: "Source",
    targetRef: "Target",
    terminalId: "Terminal",
    thinkingOptionId: "Thinking",
    timeoutMs: "Timeout (ms)",
    updateCount: "Updates",
    workspaceId: "Workspace",
    worktreeSlug: "Worktree",
  }),
);
