import { newId } from "../../src/base/random.ts";
import { relativeDirectory } from "../../src/client/creations/relative-directory.ts";
import type { CreationSnapshot } from "../../src/protocol/creation-records.ts";
import type { SessionInboundMessage } from "../../src/protocol/session-messages.ts";
import type { Follow, MessageFamily, RequestContext } from "../sessions/message-family.ts";
import { makeAgent } from "../world/agents/make-agent.ts";
import { titleFromAttached } from "../world/agents/new-agent.ts";
import type { Advance } from "../world/creations.ts";
import type { World } from "../world/world.ts";
import { archiveWhenDone } from "../world/schedules/run-schedule.ts";
import { describeForClient } from "../world/workspaces/links-for-client.ts";
import { makeWorkspace, openWorkspace, type WorkspaceSource } from "../world/workspaces/make-workspace.ts";
import { makeNamedWorkspace } from "../world/written-texts/make-named-workspace.ts";
import { identifyPrompt } from "./agent-turns.ts";

type Request<Type extends string> = Extract<SessionInboundMessage, { type: Type }>;
type AgentRequest = Request<"agent.create.request"> | Request<"create_agent_request">;

const updateTypes = { agent: "agent.create.update", workspace: "workspace.create.update" } as const;

type Kind = CreationSnapshot["kind"];

/**
 * Starts a creation or joins it, and waits for its end. The client is told on the way if it wants to be. The daemon's
 * last run may have begun with it already, so `make` goes on with whatever bears the key.
 */
async function create(
  kind: Kind,
  { idempotencyKey = newId(), subscribe = false }: { idempotencyKey?: string; subscribe?: boolean },
  { world, send }: RequestContext,
  make: (advance: Advance, key: string) => Promise<void>,
): Promise<CreationSnapshot> {
  const creation = world.creations.start(kind, idempotencyKey, (advance) => make(advance, idempotencyKey));
  const stop = subscribe && creation.updates.add((payload) => send({ type: updateTypes[kind], payload }));
  const snapshot = await creation.done;
  if (stop) stop();
  return snapshot;
}

/** Where a new agent is to work: in a workspace that is there, in a new worktree, or in that of its folder. */
async function findPlace(world: World, { workspaceId, config, worktree, worktreeName, git = {} }: AgentRequest) {
  if (workspaceId) return world.workspaces.describe(workspaceId);
  const source = { kind: "worktree" as const, cwd: config.cwd, worktreeSlug: worktreeName ?? git.worktreeSlug };
  if (worktree?.mode === "branch-off") {
    return makeWorkspace(world, { ...source, branchName: worktree.newBranch, baseBranch: worktree.base });
  }
  if (worktree?.mode === "checkout-branch") {
    return makeWorkspace(world, { ...source, action: "checkout", refName: worktree.branch });
  }
  if (worktree) return makeWorkspace(world, { ...source, githubPrNumber: worktree.prNumber });
  if (worktreeName || git.createWorktree) {
    const { newBranchName: branchName, baseBranch, refName, action, checkoutSource, githubPrNumber } = git;
    return makeWorkspace(world, { ...source, branchName, baseBranch, refName, action, checkoutSource, githubPrNumber });
  }
  if (git.createNewBranch || git.refName || git.checkoutSource || git.githubPrNumber)
    throw new Error("This host gives an agent a branch of its own only in a new worktree.");
  return openWorkspace(world, config.cwd);
}

/** For an agent that is to be put away when it has done what it was made for. */
function archiveLater(world: World, isWanted: boolean | undefined, advance: Advance): Advance {
  return (news) => {
    const agent = isWanted && news.phase === "agent_ready" && news.agentId && world.agents.get(news.agentId);
    // One that was told something already was made by an earlier try.
    if (agent && agent.timeline.maxSeq === 0) archiveWhenDone(world, agent.id);
    advance(news);
  };
}

function createAgent(request: AgentRequest, context: RequestContext): Promise<CreationSnapshot> {
  return create("agent", request, context, async (advance, creationKey) => {
    const { workspaceId = request.workspaceId } = context.world.agents.findMade(creationKey)?.snapshot ?? {};
    const workspace = await findPlace(context.world, { ...request, workspaceId });
    const described = describeForClient(workspace, context.isHere);
    advance({ phase: "workspace_ready", workspaceId: workspace.id, workspace: described });
    const { workspaceDirectory: cwd } = workspace;
    const isNew = request.worktree || request.worktreeName || request.git?.createWorktree;
    const config = isNew ? { ...request.config, cwd } : request.config;
    const promptIds = identifyPrompt(request.clientMessageId, context.host.faults);
    await makeAgent(
      context.world,
      workspace,
      { ...request, config, creationKey },
      promptIds,
      archiveLater(context.world, request.autoArchive, advance),
    );
  });
}

async function createWorkspace(request: Request<"workspace.create.request">, context: RequestContext) {
  const { world, host } = context;
  const { workspaceId: id, agent, source, title = null, firstAgentContext } = request;
  return create("workspace", request, context, async (advance, creationKey) => {
    const attached = titleFromAttached({ attachments: firstAgentContext?.attachments });
    const firstPrompt = [agent?.initialPrompt ?? firstAgentContext?.prompt, attached].filter(Boolean).join("\n\n");
    const workspace =
      world.workspaces.findMade(creationKey) ??
      (await makeNamedWorkspace(world, source, { id, title, creationKey, firstPrompt }, agent?.config.provider));
    const described = describeForClient(workspace, context.isHere);
    advance({ phase: "workspace_ready", workspaceId: workspace.id, workspace: described });
    if (!agent) return;
    const cwd = moveInto(workspace.workspaceDirectory, agent.config.cwd, source, workspace.projectRootPath);
    const first = { ...firstAgentContext, ...agent, config: { ...agent.config, cwd }, creationKey };
    await makeAgent(
      world,
      workspace,
      first,
      identifyPrompt(agent.clientMessageId, host.faults),
      archiveLater(world, agent.autoArchive, advance),
    );
  });
}

/** The agent's folder as it was meant in the source, in the new workspace. */
function moveInto(folder: string, agentFolder: string, source: WorkspaceSource, root: string): string {
  const from = source.kind === "directory" ? source.path : (source.cwd ?? root);
  return `${folder}${relativeDirectory(agentFolder, from)}`;
}

/** What was made under the key before the daemon was started anew, if its agent had been told its first prompt by then. */
function describeEarlierRun(world: World, kind: Kind, idempotencyKey: string): CreationSnapshot | null {
  const made = world.agents.findMade(idempotencyKey);
  if (!made || made.timeline.maxSeq === 0) return null;
  const { id: agentId, snapshot: agent } = made;
  const workspace = world.workspaces.directory.get(agent.workspaceId ?? "");
  return {
    kind,
    idempotencyKey,
    // The highest number there is: this is the last word on the creation.
    revision: Number.MAX_SAFE_INTEGER,
    phase: "completed",
    workspaceId: workspace?.id ?? null,
    ...(workspace && { workspace }),
    agentId,
    agent,
    error: null,
  };
}

export const creations: MessageFamily = {
  features: ["creationLifecycle", "agentRequestReceipts", "workspaceRequestReceipts"],
  handlers: {
    async "agent.create.request"(message, context) {
      const creation = await createAgent(message, context);
      const agent = creation.agent && context.world.agents.directory.get(creation.agent.id);
      return { agent: agent ?? null, error: creation.error, creation };
    },
    /** For clients that know nothing of creations. */
    async create_agent_request(message, context) {
      const { requestId } = message;
      const { agent, error } = await createAgent(message, context);
      const answer = agent
        ? { status: "agent_created", agent, agentId: agent.id, requestId }
        : { status: "agent_create_failed", error, requestId };
      context.send({ type: "status", payload: answer });
      return undefined;
    },
    async "workspace.create.request"(message, context) {
      const creation = await createWorkspace(message, context);
      const { workspace = null, agent, error } = creation;
      return { workspace, agent, creation, setupTerminalId: null, error };
    },
    "creation.subscribe.request"({ kind, idempotencyKey }, { world, subscribe }) {
      const creation = world.creations.get(kind, idempotencyKey);
      const follow: Follow = (push) =>
        creation?.updates.add((payload) => push({ type: updateTypes[kind], payload })) ?? (() => {});
      const subscriptionId = subscribe(follow, `creation ${kind} ${idempotencyKey}`);
      // A client that hears of none asks for it again, with all that it takes to bring it to its end.
      const snapshot = creation?.snapshot ?? describeEarlierRun(world, kind, idempotencyKey);
      return { subscriptionId, snapshot, error: null };
    },
  },
};
