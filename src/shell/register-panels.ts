import { agentPanelRegistration, draftPanelRegistration } from "@/agent/panel/panel-registrations";
import { registerPanel } from "@/panels/registry/panel-registry";
import { comingPanels } from "@/screens/first-light/coming-panels";

// Loaded with the first workspace. Of two panels for one kind the later one holds.
for (const panel of [...comingPanels, agentPanelRegistration, draftPanelRegistration]) registerPanel(panel);
