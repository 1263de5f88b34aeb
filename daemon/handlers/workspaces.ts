import { getWorkspaceStateBucketPriority } from "../../src/protocol/agent-state-bucket.ts";
import type { WorkspaceDescriptorPayload } from "../../src/protocol/workspace-records.ts";
import type { Follow, MessageFamily } from "../sessions/message-family.ts";
import { sortBy } from "../world/sort-by.ts";
import type { World } from "../world/world.ts";
import { archiveWorkspace, inspectRecovery, restoreWorkspace } from "../world/workspaces/archive-workspace.ts";
import { describeForClient } from "../world/workspaces/links-for-client.ts";

interface Filter {
  query?: string;
  projectId?: string;
  idPrefix?: string;
}

const sortValues = {
  status_priority: ({ status }: WorkspaceDescriptorPayload) => getWorkspaceStateBucketPriority(status),
  activity_at: ({ activityAt }: WorkspaceDescriptorPayload) => activityAt ?? "",
  name: ({ title, name }: WorkspaceDescriptorPayload) => (title ?? name).toLowerCase(),
  project_id: ({ projectId }: WorkspaceDescriptorPayload) => projectId,
};

function createWorkspaceTest({ query = "", projectId, idPrefix = "" }: Filter = {}) {
  const wanted = query.trim().toLowerCase();
  return ({ id, title, name, projectDisplayName, ...workspace }: WorkspaceDescriptorPayload) =>
    id.startsWith(idPrefix) &&
    (!projectId || workspace.projectId === projectId) &&
    [title, name, projectDisplayName].some((text) => text?.toLowerCase().includes(wanted));
}

/** The project that is left without a workspace when this one goes. */
function findEmptyProject({ projects, workspaces }: World, projectId: string) {
  const isEmpty = workspaces.directory.entries.every((workspace) => workspace.projectId !== projectId);
  return isEmpty ? projects.directory.get(projectId) : undefined;
}

function followWorkspaces(world: World, isListed: ReturnType<typeof createWorkspaceTest>, isHere: boolean): Follow {
  const { directory } = world.workspaces;
  const { generation } = directory;
  return (push) =>
    directory.subscribe(({ id, entry, previous, seq }) => {
      if (entry && isListed(entry)) {
        const workspace = describeForClient(entry, isHere);
        push({ type: "workspace_update", payload: { kind: "upsert", workspace, generation, seq } });
      } else if (previous && isListed(previous)) {
        const { projectId } = previous;
        const removedProjectId = world.projects.directory.get(projectId) ? undefined : projectId;
        const emptyProject = findEmptyProject(world, projectId);
        push({
          type: "workspace_update",
          payload: { kind: "remove", id, emptyProject, removedProjectId, generation, seq },
        });
      }
    });
}

export const workspaces: MessageFamily = {
  features: [
    "workspaceMultiplicity",
    "workspacePinning",
    "workspaceMarkUnread",
    "workspaceRecovery",
    "worktreeRestore",
  ],
  handlers: {
    fetch_workspaces_request({ filter, sort = [], page, subscribe, sync }, { world, isHere, subscribe: open }) {
      const { directory } = world.workspaces;
      const isListed = createWorkspaceTest(filter);
      const subscriptionId =
        subscribe && open(followWorkspaces(world, isListed, isHere), subscribe.subscriptionId ?? "workspaces");
      const listed = world.listings.page(page, () => {
        const known = directory.sync(sync, isListed);
        return { ids: sortBy(known.entries, sort, sortValues).map(({ id }) => id), sync: known.sync };
      });
      const projects = world.projects.directory.entries;
      return {
        subscriptionId,
        entries: listed.ids
          .map((id) => describeForClient(directory.get(id), isHere))
          .filter((workspace) => workspace !== undefined),
        emptyProjects: projects.flatMap(({ projectId }) => findEmptyProject(world, projectId) ?? []),
        pageInfo: listed.pageInfo,
        sync: listed.sync,
      };
    },

    async "workspace.title.set.request"({ workspaceId, title }, { world }) {
      const wanted = title?.trim() || null;
      await world.workspaces.change(workspaceId, { title: wanted });
      return { workspaceId, accepted: true, title: wanted, error: null };
    },
    async "workspace.pin.set.request"({ workspaceId, pinned }, { world }) {
      const pinnedAt = pinned ? new Date().toISOString() : null;
      await world.workspaces.change(workspaceId, { pinnedAt });
      return { workspaceId, accepted: true, pinnedAt, error: null };
    },
    async archive_workspace_request({ workspaceId }, { world }) {
      return { workspaceId, archivedAt: await archiveWorkspace(world, workspaceId), error: null };
    },
    async "workspace.recovery.inspect.request"({ workspaceId }, { world }) {
      return { state: await inspectRecovery(world, workspaceId) };
    },
    async "workspace.recovery.restore.request"({ workspaceId }, { world }) {
      await restoreWorkspace(world, workspaceId);
      return { workspaceId, accepted: true, error: null };
    },

    "workspace.clear_attention.request"({ workspaceId }, { world: { agents, terminals } }) {
      const results = [workspaceId].flat().map((id) => {
        for (const terminal of terminals.list({ workspaceId: id })) terminals.get(terminal.id).noteLook();
        const wanting = agents.inWorkspace(id).filter(({ snapshot }) => snapshot.requiresAttention);
        for (const agent of wanting) agent.clearAttention();
        return { workspaceId: id, clearedAgentIds: wanting.map((agent) => agent.id), success: true, error: null };
      });
      const clearedAgentIds = results.flatMap((result) => result.clearedAgentIds);
      return { workspaceId, clearedAgentIds, results, success: true, error: null };
    },
    "workspace.mark_unread.request"({ workspaceId }, { world: { agents } }) {
      const [latest] = agents
        .inWorkspace(workspaceId)
        .filter(({ snapshot }) => !snapshot.archivedAt)
        .toSorted((one, other) => (one.snapshot.updatedAt < other.snapshot.updatedAt ? 1 : -1));
      latest?.change({ requiresAttention: true, attentionReason: "finished" });
      const error = latest ? null : "No agent has worked here yet.";
      return { workspaceId, markedAgentId: latest?.id ?? null, success: Boolean(latest), error };
    },
  },
};
