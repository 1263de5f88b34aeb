import { toErrorMessage } from "../../src/base/error-message.ts";
import type { CheckoutError } from "../../src/protocol/checkout-records.ts";
import type { MessageFamily } from "../sessions/message-family.ts";
import { git } from "../world/checkouts/git.ts";
import { findRoots } from "../world/checkouts/read-checkout.ts";
import type { World } from "../world/world.ts";
import { archiveWorkspace } from "../world/workspaces/archive-workspace.ts";
import { makeWorkspace } from "../world/workspaces/make-workspace.ts";

const describeFailure = (error: unknown): CheckoutError => ({ code: "UNKNOWN", message: toErrorMessage(error) });

/** The worktrees that the daemon made for the repository of a folder. */
async function listWorktrees({ projects, workspaces }: World, folder: string | undefined) {
  const roots = folder === undefined ? undefined : await findRoots(folder);
  const project = projects.all.find(({ root }) => root === roots?.mainRoot);
  if (!project) throw new Error("This host has no such project.");
  return workspaces.inProject(project.id).filter(({ isWorktree, archivedAt }) => isWorktree && !archivedAt);
}

export const worktrees: MessageFamily = {
  handlers: {
    async ruvak_worktree_list_request({ cwd, repoRoot }, { world }) {
      try {
        const found = await listWorktrees(world, repoRoot ?? cwd);
        const entries = found.map(async ({ directory, createdAt, branch }) => ({
          worktreePath: directory,
          createdAt,
          branchName: branch,
          head: (await git(directory, ["rev-parse", "HEAD"])).trim(),
        }));
        return { worktrees: await Promise.all(entries), error: null };
      } catch (error) {
        return { worktrees: [], error: describeFailure(error) };
      }
    },
    async create_ruvak_worktree_request({ cwd, ...source }, { world }) {
      const nothing = { workspace: null, setupTerminalId: null };
      try {
        const workspace = await makeWorkspace(world, { kind: "worktree", cwd, ...source });
        return { ...nothing, workspace, error: null };
      } catch (error) {
        return { ...nothing, error: toErrorMessage(error) };
      }
    },
    async ruvak_worktree_archive_request(message, { world }) {
      const { worktreePath, branchName, workspaceId, deleteWorktreeFromDisk } = message;
      const { workspaces, agents } = world;
      try {
        if (!workspaceId && !worktreePath && !branchName) throw new Error("Say which worktree.");
        const candidates = workspaceId
          ? [workspaces.get(workspaceId)]
          : await listWorktrees(world, message.repoRoot ?? worktreePath);
        // All that is said of it has to be true: its folder may go with it.
        const wanted = candidates.find(
          ({ directory, branch }) =>
            (!worktreePath || directory === worktreePath) && (!branchName || branch === branchName),
        );
        if (!wanted) throw new Error("This host has no such worktree.");
        const { projectId, directory: folder } = wanted;
        const inFolder = workspaces
          .inProject(projectId)
          .filter(({ directory, archivedAt }) => directory === folder && !archivedAt);
        const leaving = message.scope === "worktree" ? inFolder : [wanted];
        const removedAgents = leaving.flatMap(({ id }) => agents.inWorkspace(id).map((agent) => agent.id));
        for (const { id } of leaving) await archiveWorkspace(world, id, deleteWorktreeFromDisk);
        return { success: true, removedAgents, error: null };
      } catch (error) {
        return { success: false, error: describeFailure(error) };
      }
    },
  },
};
