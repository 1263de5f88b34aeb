import type { MessageFamily } from "../sessions/message-family.ts";
import { agentLife } from "./agent-life.ts";
import { agentLists } from "./agent-lists.ts";
import { agentSettings } from "./agent-settings.ts";
import { agentSkills } from "./agent-skills.ts";
import { agentTurns } from "./agent-turns.ts";
import { browserTabs } from "./browser-tabs.ts";
import { changeRequests } from "./change-requests.ts";
import { checkoutChanges } from "./checkout-changes.ts";
import { checkouts } from "./checkouts.ts";
import { connection } from "./connection.ts";
import { creations } from "./creations.ts";
import { daemon } from "./daemon.ts";
import { dictation } from "./dictation.ts";
import { earlierSessions } from "./earlier-sessions.ts";
import { files } from "./files.ts";
import { forgeSearches } from "./forge-searches.ts";
import { plugins } from "./plugins.ts";
import { projectConfig } from "./project-config.ts";
import { projects } from "./projects.ts";
import { providers } from "./providers.ts";
import { schedules } from "./schedules.ts";
import { terminals } from "./terminals.ts";
import { timelines } from "./timelines.ts";
import { voice } from "./voice.ts";
import { workspaceLabels } from "./workspace-labels.ts";
import { workspaceScripts } from "./workspace-scripts.ts";
import { workspaceSetups } from "./workspace-setups.ts";
import { workspaces } from "./workspaces.ts";
import { worktrees } from "./worktrees.ts";

/** Several families as one. */
export function joinFamilies(families: readonly MessageFamily[]): Required<MessageFamily> {
  return {
    features: families.flatMap(({ features = [] }) => features),
    handlers: Object.assign({}, ...families.map(({ handlers }) => handlers)),
    events: Object.assign({}, ...families.map(({ events }) => events)),
    broadcasts: Object.assign({}, ...families.map(({ broadcasts }) => broadcasts)),
  };
}

/** Every message that the daemon answers. It refuses all others. */
export const messages = joinFamilies([
  agentLife,
  agentLists,
  agentSettings,
  agentSkills,
  agentTurns,
  browserTabs,
  changeRequests,
  checkoutChanges,
  checkouts,
  connection,
  creations,
  daemon,
  dictation,
  earlierSessions,
  files,
  forgeSearches,
  plugins,
  projectConfig,
  projects,
  providers,
  schedules,
  terminals,
  timelines,
  voice,
  workspaceLabels,
  workspaceScripts,
  workspaceSetups,
  workspaces,
  worktrees,
]);
