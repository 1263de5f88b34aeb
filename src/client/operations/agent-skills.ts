import type { AgentSkillSelection } from "../../protocol/agent-skills.ts";
import type { ClientCore } from "../client-core.ts";
import { createAsk } from "./ask.ts";

/** The skills that a daemon installs for its agents. */
export function agentSkillOperations({ requests }: ClientCore) {
  const ask = createAsk(requests);

  return {
    getAgentSkillsStatus: () => ask({ type: "agent.skills.get_status.request" }),
    reconcileAgentSkills: () => ask({ type: "agent.skills.reconcile.request" }),
    uninstallAgentSkills: () => ask({ type: "agent.skills.uninstall.request" }),
    /** Saves nothing while the answer asks to confirm removals: the next call names them. */
    saveAgentSkillsSelection: (selection: AgentSkillSelection, confirmedRemovals?: string[]) =>
      ask({ type: "agent.skills.save_selection.request", selection, confirmedRemovals }),
    importLegacyAgentSkillsSelection: (selection: AgentSkillSelection) =>
      ask({ type: "agent.skills.import_legacy_selection.request", selection }),
  };
}
