import { registerPanel } from "@/panels/registry/panel-registry";
import { agentPanel } from "@/screens/first-light/agent-panel";
import { comingPanels } from "@/screens/first-light/coming-panels";

// Loaded with the first workspace. Of two panels for one kind the later one holds.
for (const panel of [...comingPanels, agentPanel]) registerPanel(panel);
