import { newId } from "../../src/base/random.ts";
import type { Faults } from "../faults.ts";
import type { Follow, MessageFamily } from "../sessions/message-family.ts";
import type { AgentNews } from "../world/agents/agent-record.ts";
import type { Prompt } from "../world/agents/unheard-prompts.ts";
import type { World } from "../world/world.ts";

/** How the timeline will know a message that its client calls by an id of its own. */
export function identifyPrompt(clientMessageId: string | undefined, { promptEcho }: Faults): Partial<Prompt> {
  if (promptEcho === "message id") return { messageId: clientMessageId ?? newId() };
  return { messageId: newId(), clientMessageId: promptEcho === "text" ? undefined : clientMessageId };
}

type AgentEvent = Extract<AgentNews, { kind: "event" }>["event"];

/** Tells of what happens to any agent, whether its timeline is followed or not. */
function followEvents(
  { agents }: World,
  describe: (event: AgentEvent, agentId: string) => Parameters<Parameters<Follow>[0]>[0] | undefined,
): Follow {
  return (push) =>
    agents.news.add((news) => {
      const message = news.kind === "event" ? describe(news.event, news.agentId) : undefined;
      if (message) push(message);
    });
}

export const agentTurns: MessageFamily = {
  features: ["canonicalSubmittedPrompts", "messageReceipts", "agentTurnIdentity", "rewind"],
  handlers: {
    async send_agent_message_request(message, { world: { agents }, host }) {
      const { agentId, text, messageId, activeTurnBehavior, images, attachments } = message;
      const ids = identifyPrompt(messageId, host.faults);
      await agents.get(agentId).prompt({ text, images, attachments, ...ids }, activeTurnBehavior);
      return { agentId, accepted: true, error: null };
    },
    cancel_agent_request({ agentId, requestId, lastUserMessageAt }, { world: { agents } }) {
      const agent = agents.get(agentId);
      const isMeant = lastUserMessageAt === undefined || lastUserMessageAt === agent.snapshot.lastUserMessageAt;
      if (isMeant) agent.stop("Stopped by the user");
      return requestId === undefined ? undefined : { agentId, agent: agent.snapshot, error: null };
    },
    async "agent.rewind.request"({ agentId, messageId, mode }, { world: { agents } }) {
      await agents.get(agentId).rewind(messageId, mode);
      return { agentId, ok: true, error: null };
    },

    async wait_for_finish_request({ agentId, timeoutMs }, { world: { agents } }) {
      const agent = agents.get(agentId);
      const isSettled = await agents.whenSettled(agentId, timeoutMs);
      const { snapshot, lastMessage } = agent;
      const isWaiting = snapshot.pendingPermissions.length > 0;
      const ended = isWaiting ? "permission" : snapshot.status === "error" ? "error" : "idle";
      return {
        status: isSettled ? ended : "timeout",
        final: snapshot,
        error: snapshot.lastError ?? null,
        lastMessage,
      };
    },

    async agent_permission_response({ agentId, requestId, response }, { world: { agents }, send }) {
      await agents.get(agentId).answer(requestId, response);
      send({ type: "agent_permission_resolved", payload: { requestId, agentId, resolution: response } });
      return undefined;
    },
    clear_agent_attention({ agentId, requestId }, { world: { agents }, send }) {
      const cleared = [agentId].flat().map((id) => agents.get(id));
      for (const agent of cleared) agent.clearAttention();
      if (requestId === undefined) return undefined;
      const payload = { requestId, agentId, agents: cleared.map(({ snapshot }) => snapshot) };
      send({ type: "clear_agent_attention_response", payload });
      return undefined;
    },
  },
  events: {
    agent_attention_required: (world) =>
      followEvents(world, (event, agentId) => {
        if (event.type !== "attention_required") return undefined;
        const { type: _type, provider: _provider, ...payload } = event;
        return { type: "agent_attention_required", payload: { agentId, ...payload } };
      }),
    agent_permission_request: (world) =>
      followEvents(world, (event, agentId) => {
        if (event.type !== "permission_requested") return undefined;
        return { type: "agent_permission_request", payload: { agentId, request: event.request } };
      }),
    agent_permission_resolved: (world) =>
      followEvents(world, (event, agentId) => {
        if (event.type !== "permission_resolved") return undefined;
        const { requestId, resolution } = event;
        return { type: "agent_permission_resolved", payload: { agentId, requestId, resolution } };
      }),
  },
};
