import { rankMatches } from "../../src/base/fuzzy-match.ts";
import type { AgentSnapshotPayload } from "../../src/protocol/agent-records.ts";
import type { ProjectPlacementPayload } from "../../src/protocol/project-records.ts";
import type { Follow, MessageFamily } from "../sessions/message-family.ts";
import { agentSortValues, createAgentTest, searchAgent } from "../world/agents/find-agents.ts";
import { sortBy, type SortOrder } from "../world/sort-by.ts";
import type { World } from "../world/world.ts";
import { placeInProject, placeOutsideGit } from "../world/workspaces/describe-workspace.ts";

function placeAgent(world: World, { workspaceId = "", cwd }: AgentSnapshotPayload): ProjectPlacementPayload {
  const { workspaces, projects } = world;
  const place = workspaces.directory.get(workspaceId)?.project;
  if (place) return place;
  const archived = workspaces.has(workspaceId) ? workspaces.get(workspaceId) : undefined;
  // While a project is removed, its workspaces are the last to go.
  if (archived && projects.directory.get(archived.projectId))
    return placeInProject({ workspace: archived, project: projects.get(archived.projectId), checkout: undefined });
  return { projectKey: cwd, projectName: cwd, checkout: placeOutsideGit(cwd) };
}

/** The most agents that a search gives. Where it gives that many, more words narrow it down. */
const mostFinds = 200;

const newestFirst: SortOrder<"updated_at"> = [{ key: "updated_at", direction: "desc" }];

type AgentTest = ReturnType<typeof createAgentTest>;

function followAgents(world: World, isListed: AgentTest): Follow {
  const { directory } = world.agents;
  const { generation } = directory;
  return (push) =>
    directory.subscribe(({ id: agentId, entry: agent, previous, seq }) => {
      if (agent && isListed(agent)) {
        const project = placeAgent(world, agent);
        push({ type: "agent_update", payload: { kind: "upsert", agent, project, generation, seq } });
      } else if (previous && isListed(previous)) {
        push({ type: "agent_update", payload: { kind: "remove", agentId, generation, seq } });
      }
    });
}

export const agentLists: MessageFamily = {
  features: ["directorySync", "agentHistorySearch"],
  handlers: {
    fetch_agents_request({ scope, filter, sort = newestFirst, page, subscribe, sync }, { world, subscribe: open }) {
      const { directory } = world.agents;
      const wanted = scope === "active" ? { ...filter, includeArchived: false } : filter;
      const isListed = createAgentTest(wanted, (agent) => placeAgent(world, agent).projectKey);
      const subscriptionId = subscribe && open(followAgents(world, isListed), subscribe.subscriptionId ?? "agents");
      const listed = world.listings.page(page, () => {
        const known = directory.sync(sync, isListed);
        return { ids: sortBy(known.entries, sort, agentSortValues).map(({ id }) => id), sync: known.sync };
      });
      const agents = listed.ids.map((id) => directory.get(id)).filter((agent) => agent !== undefined);
      const entries = agents.map((agent) => ({ agent, project: placeAgent(world, agent) }));
      return { subscriptionId, entries, pageInfo: listed.pageInfo, sync: listed.sync };
    },

    fetch_agent_history_request({ filter, search = "", sort = newestFirst, page }, { world }) {
      const { directory } = world.agents;
      const describe = (agent: AgentSnapshotPayload) => ({ agent, project: placeAgent(world, agent) });
      const find = (agent: AgentSnapshotPayload) => searchAgent(describe(agent), search);
      const isListed = createAgentTest(
        { includeArchived: true, ...filter },
        (agent) => placeAgent(world, agent).projectKey,
      );
      let searchTruncated = false;
      const listed = world.listings.page(page, () => {
        let agents = sortBy(directory.entries.filter(isListed), sort, agentSortValues);
        if (search.trim()) {
          const best = rankMatches(agents, (agent) => find(agent)?.score ?? null);
          searchTruncated = best.length > mostFinds;
          const kept = new Set(best.slice(0, mostFinds));
          agents = agents.filter((agent) => kept.has(agent));
        }
        return { ids: agents.map(({ id }) => id) };
      });
      const agents = listed.ids.map((id) => directory.get(id)).filter((agent) => agent !== undefined);
      const entries = search.trim() ? agents.flatMap((agent) => find(agent)?.entry ?? []) : agents.map(describe);
      return { entries, pageInfo: listed.pageInfo, searchTruncated };
    },

    fetch_agent_request({ agentId }, { world }) {
      const agent = world.agents.directory.get(agentId) ?? null;
      return { agent, project: agent && placeAgent(world, agent), error: null };
    },
  },
};
