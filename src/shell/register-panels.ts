import { agentPanelRegistration, draftPanelRegistration } from "@/agent/panel/panel-registrations";
import { changesTreePanelRegistration, workingDiffPanelRegistration } from "@/diff/changes/panel/changes-panel";
import { filePanelRegistration } from "@/explorer/file/file-panel-registration";
import { filesPanelRegistration } from "@/explorer/tree/files-panel-registration";
import { pullRequestPanelRegistration } from "@/git/pull-request/pull-request-panel";
import { registerPanel } from "@/panels/registry/panel-registry";
import { terminalPanelRegistration } from "@/terminal/panel/terminal-panel";
import { browserPanelRegistration } from "@/workspace/browser/browser-panel";
import { commitDiffPanelRegistration } from "@/workspace/panels/commit-diff/commit-diff-panel";
import { newTabPanelRegistration } from "@/workspace/panels/new-tab/new-tab-panel";
import { pluginPanelRegistration } from "@/workspace/panels/plugin/plugin-panel";
import { providerSubagentPanelRegistration } from "@/workspace/panels/provider-subagent/provider-subagent-panel";
import { setupPanelRegistration } from "@/workspace/panels/setup/setup-panel";
import "./connect-terminal-file-links";

// Loaded with the first workspace.
for (const panel of [
  agentPanelRegistration,
  draftPanelRegistration,
  browserPanelRegistration,
  newTabPanelRegistration,
  providerSubagentPanelRegistration,
  setupPanelRegistration,
  commitDiffPanelRegistration,
  workingDiffPanelRegistration,
  changesTreePanelRegistration,
  pluginPanelRegistration,
  terminalPanelRegistration,
  filesPanelRegistration,
  filePanelRegistration,
  pullRequestPanelRegistration,
])
  registerPanel(panel);
