import type { CreationSnapshot } from "../../protocol/creation-records.ts";
import { hostSupportsFeature } from "../../protocol/server-info.ts";
import type { ClientCore } from "../client-core.ts";
import { legacyAgentOperations } from "../operations/legacy-agent.ts";
import { legacyWorkspaceOperations } from "../operations/legacy-workspace.ts";
import type { ResolvedAgentOptions, WorkspaceCreateOptions } from "./creation-options.ts";
import { relativeDirectory } from "./relative-directory.ts";

/** Creations on a daemon that cannot tell what became of one, nor make a workspace and its first agent in one go. */
export function createLegacyCreations(core: ClientCore) {
  const operations = { ...legacyAgentOperations(core), ...legacyWorkspaceOperations(core) };

  async function createAgent(options: ResolvedAgentOptions) {
    refuseChosenId(options.agentId);
    // Such a daemon takes a key only for an agent that has nothing to do yet.
    const isIdle = !options.initialPrompt && !options.images?.length && !options.attachments?.length;
    const takesKey = isIdle && hostSupportsFeature(core.connection.serverInfo, "agentRequestReceipts");
    const idempotencyKey = takesKey ? options.idempotencyKey : undefined;
    return { agent: await operations.createLegacyAgent({ ...options, idempotencyKey }), error: null };
  }

  /** Reports the workspace as soon as it is there. */
  async function createWorkspace(
    options: WorkspaceCreateOptions<ResolvedAgentOptions> & { idempotencyKey: string },
    report: (creation: CreationSnapshot) => void,
  ) {
    const { agent, idempotencyKey, source } = options;
    refuseChosenId(options.workspaceId ?? agent?.agentId);
    const sourceDirectory = source.kind === "directory" ? source.path : source.cwd;
    // Before anything is sent: a directory outside the source is a mistake in the request.
    const way = agent && sourceDirectory ? relativeDirectory(agent.config.cwd, sourceDirectory) : undefined;
    const result = await operations.createLegacyWorkspace(options, options.requestId);
    const { workspace, setupSkippedReason } = result;
    if (result.error || !workspace) return result;

    const progress = { kind: "workspace", idempotencyKey, revision: 1, phase: "workspace_ready" } as const;
    report({ ...progress, workspaceId: workspace.id, agentId: null, workspace, setupSkippedReason, error: null });
    if (!agent) return result;

    const directory = workspace.workspaceDirectory.replace(/[/\\]+$/, "");
    const cwd = directory + (way ?? relativeDirectory(agent.config.cwd, workspace.projectRootPath));
    const created = await createAgent({
      ...agent,
      config: { ...agent.config, cwd },
      workspaceId: workspace.id,
      idempotencyKey: `${idempotencyKey}:agent`,
    });
    return { ...result, agent: created.agent };
  }

  return { createAgent, createWorkspace };
}

function refuseChosenId(id: string | undefined): void {
  if (id) throw new Error("Update the host to use caller-selected creation IDs.");
}
