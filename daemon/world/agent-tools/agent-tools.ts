import { z } from "zod";
import { newId } from "../../../src/base/random.ts";
import { PARENT_AGENT_ID_LABEL } from "../../../src/protocol/agent-labels.ts";
import { MAX_EXPLICIT_AGENT_TITLE_CHARS } from "../../../src/protocol/agent-session-config.ts";
import type { Agent } from "../agents/agent.ts";
import type { Agents } from "../agents/agents.ts";

/** Of one agent's: each is a program of its own, and takes its share of the machine. */
const mostAtWork = 8;
/** In milliseconds. Many agents give a tool up after a minute. */
const longestWait = 45_000;

const title = z.string().trim().min(1).max(MAX_EXPLICIT_AGENT_TITLE_CHARS).describe("What it is for, in a few words");
const prompt = z.string().min(1).describe("All that it has to know. It knows nothing of your conversation");
const agentId = z.string().describe("The agent, as create_agent and list_agents name it");

/** What agents can do with others that work for them. Their person sees these, and can talk to them. */
export const agentTools = {
  create_agent: {
    description:
      "Start another agent in this workspace, with a conversation that your person can follow. It works on the same files while you go on; wait_for_agent gives its answer",
    input: z.object({ title, prompt }),
  },
  list_agents: { description: "List the agents that you have started", input: z.object({}) },
  wait_for_agent: {
    description: "Wait until an agent that you have started is done, and get its answer. Call it again while it works",
    input: z.object({ agentId }),
  },
};
export type AgentToolName = keyof typeof agentTools;
export type UseAgents = (tool: AgentToolName, given: unknown) => Promise<Record<string, unknown>>;

/** For an agent that may have others work for it. These can do no more than it can itself. */
export function createAgentTools(agents: Agents, parentId: string): UseAgents {
  const listOwn = () => agents.startedBy(new Set([parentId]));

  async function create({ title: name, prompt: text }: z.infer<typeof agentTools.create_agent.input>) {
    if (listOwn().filter(({ snapshot }) => snapshot.activeTurn).length >= mostAtWork)
      throw new Error(`${mostAtWork} agents are at work for you. Wait until one of them is done.`);
    const { snapshot, equipment } = agents.get(parentId);
    const { provider, cwd, workspaceId, model, currentModeId, thinkingOptionId, features = [] } = snapshot;
    const { env, ...others } = equipment;
    const agent = await agents.create({
      id: newId(),
      workspaceId,
      env,
      labels: { [PARENT_AGENT_ID_LABEL]: parentId },
      config: {
        ...others,
        provider,
        cwd,
        title: name,
        model: model ?? undefined,
        modeId: currentModeId ?? undefined,
        thinkingOptionId: thinkingOptionId ?? undefined,
        featureValues: Object.fromEntries(features.map(({ id, value }) => [id, value])),
      },
    });
    await agent.prompt({ text });
    return describe(agent);
  }

  async function wait(id: string) {
    const agent = listOwn().find((own) => own.id === id);
    if (!agent) throw new Error("You have started no such agent.");
    await agents.whenSettled(id, longestWait);
    if (agent.snapshot.activeTurn) return describe(agent);
    agent.clearAttention(); // Its answer is read.
    await agent.timeline.prepare();
    return { ...describe(agent), answer: agent.lastMessage };
  }

  return async (tool, given) => {
    switch (tool) {
      case "create_agent":
        return create(agentTools.create_agent.input.parse(given));
      case "list_agents":
        return { agents: listOwn().map(describe) };
      default:
        return wait(agentTools.wait_for_agent.input.parse(given).agentId);
    }
  };
}

function describe({ snapshot }: Agent) {
  const { id, title: name, activeTurn, pendingPermissions, status, lastError } = snapshot;
  const atWork = pendingPermissions.length > 0 ? "waits for an answer of your person" : "at work";
  const state = activeTurn ? atWork : status === "error" ? "failed" : "done";
  return { agentId: id, title: name, state, ...(state === "failed" && { error: lastError }) };
}
