import type { ClientCore } from "../client-core.ts";
import type { Collaborators } from "../collaborators.ts";
import { agentDirectoryOperations } from "./agent-directory.ts";
import { agentSkillOperations } from "./agent-skills.ts";
import { agentTurnOperations } from "./agent-turns.ts";
import { agentOperations } from "./agents.ts";
import { checkoutOperations } from "./checkout.ts";
import { daemonOperations } from "./daemon.ts";
import { dictationOperations } from "./dictation.ts";
import { fileOperations } from "./files.ts";
import { hubOperations } from "./hub.ts";
import { legacyAgentOperations } from "./legacy-agent.ts";
import { legacyWorkspaceOperations } from "./legacy-workspace.ts";
import { pluginOperations } from "./plugins.ts";
import { presenceOperations } from "./presence.ts";
import { projectOperations } from "./projects.ts";
import { providerOperations } from "./providers.ts";
import { pullRequestOperations } from "./pull-requests.ts";
import { scheduleOperations } from "./schedules.ts";
import { sessionEventOperations } from "./session-events.ts";
import { terminalOperations } from "./terminals.ts";
import { timelineOperations } from "./timelines.ts";
import { voiceOperations } from "./voice.ts";
import { workspaceCreationOperations } from "./workspace-creation.ts";
import { workspaceLabelOperations } from "./workspace-labels.ts";
import { workspaceOperations } from "./workspaces.ts";

/** Every operation of `DaemonClient`, a family a line. */
export function createOperations(core: ClientCore, collaborators: Collaborators) {
  return {
    ...agentDirectoryOperations(core),
    ...agentOperations(core, collaborators.creations),
    ...agentSkillOperations(core),
    ...agentTurnOperations(core),
    ...checkoutOperations(core),
    ...daemonOperations(core),
    ...dictationOperations(core),
    ...fileOperations(core, collaborators.files),
    ...hubOperations(core),
    ...legacyAgentOperations(core),
    ...legacyWorkspaceOperations(core),
    ...pluginOperations(core),
    ...presenceOperations(core),
    ...projectOperations(core),
    ...providerOperations(core),
    ...pullRequestOperations(core),
    ...scheduleOperations(core),
    ...sessionEventOperations(core),
    ...terminalOperations(core, collaborators.terminals),
    ...timelineOperations(core),
    ...voiceOperations(core),
    ...workspaceCreationOperations(core, collaborators.creations),
    ...workspaceLabelOperations(core),
    ...workspaceOperations(core),
  };
}

export type Operations = ReturnType<typeof createOperations>;
