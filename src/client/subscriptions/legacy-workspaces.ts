/*
 * Derives workspaces from agents and keeps the agents of one connection as the only state. `read`
 * fills that state from pages of agents and `update` changes it, while `workspaces` computes the
 * descriptions anew on each call, so they can't fall out of step with the agents. `placeAgents`
 * writes into messages the same ids that the workspaces go by, because both use `workspaceIdOf`.
 * `update` is of use only after a page has been read, as agent updates may leave out the project.
 */
import { dequal } from "dequal";
import type { FetchAgentsEntry } from "../../protocol/agent-messages.ts";
import { AgentSnapshotPayloadSchema, type AgentSnapshotPayload } from "../../protocol/agent-records.ts";
import { deriveWorkspaceStateBucket, getWorkspaceStateBucketPriority } from "../../protocol/agent-state-bucket.ts";
import type { ProjectPlacementPayload } from "../../protocol/project-records.ts";
import type { SessionOutboundMessage } from "../../protocol/session-messages.ts";
import type { WorkspaceDescriptorPayload, WorkspaceStatus } from "../../protocol/workspace-records.ts";
import type { MessageOf } from "../message-types.ts";

/**
 * An agent together with its project, since the agent alone lacks the names and checkout that a
 * workspace is described with.
 */
interface PlacedAgent {
  agent: AgentSnapshotPayload;
  project: ProjectPlacementPayload;
}

/** The workspaces of a daemon that knows none: the directories in which its agents run. */
export class LegacyWorkspaces {
  /**
   * By agent id. The order of insertion decides between agents of equal priority, and setting a
   * known id again keeps its place.
   */
  readonly #agents = new Map<string, PlacedAgent>();

  /** Takes in a page of agents and gives the workspaces that they are in. `reset` forgets the earlier pages. */
  read(entries: FetchAgentsEntry[], reset: boolean): WorkspaceDescriptorPayload[] {
    // The caller asks for a reset when the request has no cursor, that is, for a first page.
    // Without it, agents that have left the list would keep their workspaces alive.
    if (reset) this.#agents.clear();
    for (const { agent, project } of entries) this.#agents.set(agent.id, { agent, project });
    // Only workspaces with an agent on this page are returned, but they are described from the
    // agents of all pages read so far. A workspace whose agents are spread over two pages is
    // therefore returned with both.
    const ids = new Set(entries.map(({ agent }) => workspaceIdOf(agent)));
    return [...this.workspaces().values()].filter(({ id }) => ids.has(id));
  }

  /** What a change of an agent means for the workspaces, in the words of a daemon that has them. */
  update(message: SessionOutboundMessage): MessageOf<"workspace_update">[] {
    if (message.type !== "agent_update") return [];
    // Has to be taken before the change is applied, since the map of agents is altered in place.
    const before = this.workspaces();
    this.#apply(message.payload);
    const after = this.workspaces();
    // The descriptions are new objects each time, so they are compared by content. A workspace
    // that is new has nothing to equal and counts as changed.
    const changed = [...after.values()].filter((workspace) => !dequal(workspace, before.get(workspace.id)));
    // An agent that moves from `/a` to `/b` and was alone in `/a` leads to an upsert of `/b`
    // followed by a removal of `/a`.
    const gone = [...before.keys()].filter((id) => !after.has(id));
    return [
      ...changed.map((workspace) => ({ kind: "upsert" as const, workspace })),
      ...gone.map((id) => ({ kind: "remove" as const, id })),
    ].map((payload) => ({ type: "workspace_update", payload }));
  }

  /** By their ids. The agent with the most pressing state describes a workspace, and among equals the first. */
  workspaces(): Map<string, WorkspaceDescriptorPayload> {
    const workspaces = new Map<string, WorkspaceDescriptorPayload>();
    for (const placed of this.#agents.values()) {
      const id = workspaceIdOf(placed.agent);
      // The state is derived from the number of pending permissions, not from the permissions
      // themselves.
      const { pendingPermissions, ...state } = placed.agent;
      const status = deriveWorkspaceStateBucket({ ...state, pendingPermissionCount: pendingPermissions.length });
      const known = workspaces.get(id);
      // A lower number is more pressing. The strict comparison keeps the earlier agent on a tie,
      // so a later equal one does not make the description flip.
      if (!known || getWorkspaceStateBucketPriority(status) < getWorkspaceStateBucketPriority(known.status)) {
        workspaces.set(id, describeWorkspace(id, placed, status));
      }
    }
    return workspaces;
  }

  #apply(change: MessageOf<"agent_update">["payload"]): void {
    if (change.kind === "remove") return void this.#agents.delete(change.agentId);
    const { agent } = change;
    // An update without a project falls back on the one stored for the agent. If there is none
    // either, the agent is not taken in, as its workspace could not be described.
    const project = change.project ?? this.#agents.get(agent.id)?.project;
    // Archived agents are dropped even when the update brings a project, so they no longer hold a
    // workspace.
    if (agent.archivedAt) this.#agents.delete(agent.id);
    else if (project) this.#agents.set(agent.id, { agent, project });
  }
}

/** Gives every agent in the message a workspace. Throws when an agent in a status message is none. */
export function placeAgents(message: SessionOutboundMessage): SessionOutboundMessage {
  switch (message.type) {
    case "fetch_agents_response":
      return { ...message, payload: { ...message.payload, entries: message.payload.entries.map(placeAgent) } };
    case "agent_update":
      // A removal names only the agent's id and has nothing to place.
      return message.payload.kind === "upsert" ? { ...message, payload: placeAgent(message.payload) } : message;
    case "fetch_agent_response":
      return { ...message, payload: placeAgent(message.payload) };
    case "fetch_agent_timeline_response":
      return { ...message, payload: placeAgent(message.payload) };
    case "cancel_agent_response":
      return { ...message, payload: placeAgent(message.payload) };
    case "status": {
      const { status } = message.payload;
      if (status !== "agent_created" && status !== "agent_resumed") return message;
      // The agent in a status message is checked here before it is used. A failure throws, which
      // keeps the message from going on unplaced.
      const agent = AgentSnapshotPayloadSchema.parse(message.payload.agent);
      return { ...message, payload: placeAgent({ ...message.payload, agent }) };
    }
    default:
      return message;
  }
}

/**
 * Copies the holder and the agent instead of changing them, and returns a holder without an agent
 * as it is.
 */
function placeAgent<Holder extends { agent: AgentSnapshotPayload | null }>(holder: Holder): Holder {
  const { agent } = holder;
  return agent ? { ...holder, agent: { ...agent, workspaceId: workspaceIdOf(agent) } } : holder;
}

function workspaceIdOf({ workspaceId, cwd }: AgentSnapshotPayload): string {
  // An id that the agent brings is used unchanged. Otherwise `C:\work\repo\` becomes
  // `C:/work/repo`, so spellings that differ in slashes share a workspace; `/` would be stripped
  // to nothing and is put back.
  return workspaceId ?? (cwd.trim().replaceAll("\\", "/").replace(/\/+$/, "") || "/");
}

function describeWorkspace(
  id: string,
  { agent, project }: PlacedAgent,
  status: WorkspaceStatus,
): WorkspaceDescriptorPayload {
  const { checkout } = project;
  const { currentBranch, remoteUrl, isGit, isRuvakOwnedWorktree } = checkout;
  const branch = currentBranch?.trim();
  // Used only for git checkouts; without git the kind is `directory`.
  const repositoryKind = isRuvakOwnedWorktree ? "worktree" : "checkout";
  // What the agents don't tell, such as the diff or whether the checkout is dirty, is null. The
  // name uses `||` so that a blank workspace name or branch falls through: a detached `HEAD` in
  // `/w/x` gives `x`. The id and the directory can differ, as the directory is taken from the
  // checkout.
  return {
    id,
    projectId: project.projectKey,
    projectDisplayName: project.projectName,
    projectCustomName: null,
    projectRootPath: checkout.mainRepoRoot ?? checkout.worktreeRoot ?? checkout.cwd,
    workspaceDirectory: checkout.cwd,
    projectKind: isGit ? "git" : "non_git",
    workspaceKind: isGit ? repositoryKind : "directory",
    name: project.workspaceName?.trim() || (branch !== "HEAD" && branch) || id.slice(id.lastIndexOf("/") + 1),
    title: null,
    status,
    statusEnteredAt: agent.attentionTimestamp ?? agent.updatedAt,
    activityAt: agent.updatedAt,
    archivingAt: null,
    diffStat: null,
    scripts: [],
    gitRuntime: isGit
      ? {
          currentBranch,
          remoteUrl,
          isRuvakOwnedWorktree,
          isDirty: null,
          aheadBehind: null,
          aheadOfOrigin: null,
          behindOfOrigin: null,
        }
      : null,
    githubRuntime: null,
    project,
  };
}
