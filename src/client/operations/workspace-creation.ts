import type { ClientCore } from "../client-core.ts";
import type { CreationClient } from "../creations/creation-client.ts";
import { resolveAgentConfig, type WorkspaceCreateOptions } from "../creations/creation-options.ts";
import type { FieldsOf } from "../message-types.ts";
import { createAsk } from "./ask.ts";

export function workspaceCreationOperations({ requests }: ClientCore, creations: CreationClient) {
  const ask = createAsk(requests);

  return {
    /** With its first agent, if it is to have one. What went wrong is in the answer's `error`. */
    async createWorkspace(options: WorkspaceCreateOptions, id?: string) {
      const requestId = requests.createRequestId(id ?? options.requestId);
      const agent = options.agent && { ...options.agent, config: resolveAgentConfig(options.agent) };
      const result = await creations.createWorkspace({ ...options, agent, requestId });
      return {
        ...result,
        workspace: result.workspace ?? null,
        agent: result.agent ?? undefined,
        setupTerminalId: result.setupTerminalId ?? null,
        requestId: result.requestId ?? requestId,
      };
    },

    // Worktrees that the daemon owns

    ravAvivaWorktreeList: (place: FieldsOf<"ruvak_worktree_list_request">, requestId?: string) =>
      ask({ type: "ruvak_worktree_list_request", ...place }, requestId),
    /** Leaves the files on the disk. */
    archiveRuvakWorktree: (
      worktree: FieldsOf<"ruvak_worktree_archive_request", "deleteWorktreeFromDisk">,
      requestId?: string,
    ) => ask({ type: "ruvak_worktree_archive_request", ...worktree, deleteWorktreeFromDisk: false }, requestId),
    createRuvakWorktree: (
      worktree: FieldsOf<"create_ruvak_worktree_request", "nameContext" | "attachments">,
      requestId?: string,
    ) => ask({ type: "create_ruvak_worktree_request", ...worktree }, requestId),
  };
}
