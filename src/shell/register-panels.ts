import { agentPanelRegistration, draftPanelRegistration } from "@/agent/panel/panel-registrations";
import { registerPanel } from "@/panels/registry/panel-registry";
import { comingPanels } from "@/screens/first-light/coming-panels";
import { terminalPanelRegistration } from "@/terminal/panel/terminal-panel";
import { browserPanelRegistration } from "@/workspace/browser/browser-panel";
import { commitDiffPanel } from "@/workspace/panels/commit-diff/commit-diff-panel";
import { newTabPanel } from "@/workspace/panels/new-tab/new-tab-panel";
import { pluginPanel } from "@/workspace/panels/plugin/plugin-panel";
import { providerSubagentPanel } from "@/workspace/panels/provider-subagent/provider-subagent-panel";
import { setupPanel } from "@/workspace/panels/setup/setup-panel";
import "./connect-terminal-file-links";

// Loaded with the first workspace. Of two panels for one kind the later one holds.
for (const panel of [
  ...comingPanels,
  agentPanelRegistration,
  draftPanelRegistration,
  browserPanelRegistration,
  newTabPanel,
  providerSubagentPanel,
  setupPanel,
  commitDiffPanel,
  pluginPanel,
  terminalPanelRegistration,
])
  registerPanel(panel);
