/*
 * Turns project summaries and agents into rows that can be shown, searched and run. Workspace rows
 * are built first, because the agents' rows look up the name of their place in them by id. Each
 * row carries its own run closure, bound to its host and id, and the two comparators also go into
 * the ranking of what was typed.
 */
import type { TFunction } from "i18next";
import { shortenPath } from "@/base/shorten-path";
import type { AggregatedAgent } from "@/host-runtime/across-hosts/aggregated-agents";
import type { ProjectSummary } from "@/host-runtime/across-hosts/project-summaries";
import { formatTimeAgo } from "@/i18n/time-ago";
import { uncoverScreen } from "@/panels/panel-state/uncover-screen";
import { navigateToAgent } from "@/replica/opening-workspaces/go-to-agent";
import { navigateToWorkspace } from "@/replica/opening-workspaces/go-to-workspace";
import { clearCommandCenterFocusRestoreElement } from "@/ui/keyboard/command-center-focus-restore";
import type { SearchFields } from "./ranking";
import type { AgentResult, WorkspaceResult } from "./results";

/**
 * Numeric collation puts "Task 2" before "Task 10", and base sensitivity makes "api" and "API"
 * equal, so that their subtitles decide.
 */
const titles = new Intl.Collator(undefined, { numeric: true, sensitivity: "base" });
const subtitles = new Intl.Collator();

export function compareWorkspacesByTitle(one: WorkspaceResult, other: WorkspaceResult): number {
  return titles.compare(one.title, other.title) || subtitles.compare(one.subtitle, other.subtitle);
}

/**
 * Agents that wait for the person come first, then those with something to say, then those at work, then the latest.
 */
export function sortAgents(one: AggregatedAgent, other: AggregatedAgent): number {
  // Gives -1 when only the first agent passes, 1 when only the other does, and 0 on a tie, which
  // || hands on to the next test.
  const first = (test: (agent: AggregatedAgent) => boolean) => Number(test(other)) - Number(test(one));
  return (
    first(({ pendingPermissionCount }) => pendingPermissionCount > 0) ||
    first(({ requiresAttention }) => requiresAttention) ||
    first(({ status }) => status === "running") ||
    other.lastActivityAt.getTime() - one.lastActivityAt.getTime()
  );
}

/**
 * The full directory goes in as a hidden field, since the row itself shows a workspace's title or
 * a shortened path.
 */
export function agentSearchFields({ title, subtitle, agent }: AgentResult): SearchFields {
  return { visible: [title, subtitle], hidden: [agent.cwd] };
}

/**
 * Empty strings are dropped along with null and undefined, so no separator is left dangling:
 * [null, "app", "main"] gives "app · main".
 */
export function joinSubtitleParts(parts: readonly (string | null | undefined)[]): string {
  return parts.filter(Boolean).join(" · ");
}

/** With several hosts each row says which one it is on. Workspaces that are going away are left out. */
export function buildWorkspaceResults(projects: readonly ProjectSummary[], namesHosts: boolean): WorkspaceResult[] {
  const results: WorkspaceResult[] = [];
  for (const { projectName, hosts } of projects)
    for (const { serverId, serverName, workspaces } of hosts)
      for (const { id, title, name, currentBranch, archivingAt, changeRequestNumber } of workspaces) {
        if (archivingAt) continue;
        results.push({
          kind: "workspace",
          id: `workspace:${serverId}:${id}`,
          title: title ?? name,
          subtitle: joinSubtitleParts([namesHosts ? serverName : null, projectName, currentBranch]),
          changeRequestNumber,
          // Forgetting where the keyboard was keeps it from going back to the screen that is being
          // left.
          run() {
            clearCommandCenterFocusRestoreElement();
            uncoverScreen();
            navigateToWorkspace({ serverId, workspaceId: id });
          },
        });
      }
  return results.toSorted(compareWorkspacesByTitle);
}

interface AgentContext {
  workspaces: readonly WorkspaceResult[];
  namesHosts: boolean;
  t: TFunction;
}

export function buildAgentResults(
  agents: readonly AggregatedAgent[],
  { workspaces, namesHosts, t }: AgentContext,
): AgentResult[] {
  // The keys are whole row ids with the host in them, so equal workspace ids on two hosts stay
  // apart.
  const workspaceTitles = new Map(workspaces.map(({ id, title }) => [id, title]));
  // One instant serves all rows, so their ages are measured against the same clock.
  const now = new Date();
  return agents.toSorted(sortAgents).map((agent) => {
    const { id, serverId, serverLabel, workspaceId, cwd, lastActivityAt } = agent;
    // A workspace without a row, such as one being archived, is missing from the map, and its
    // agent shows the shortened directory instead.
    const place = workspaceTitles.get(`workspace:${serverId}:${workspaceId}`) ?? shortenPath(cwd);
    return {
      kind: "agent",
      id: `agent:${serverId}:${id}`,
      agent,
      title: agent.title || t("shell.commandCenter.newAgent"),
      subtitle: joinSubtitleParts([namesHosts ? serverLabel : null, place, formatTimeAgo(lastActivityAt, t, now)]),
      run() {
        clearCommandCenterFocusRestoreElement();
        uncoverScreen();
        navigateToAgent({ serverId, agentId: id });
      },
    };
  });
}
