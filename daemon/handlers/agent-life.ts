import type { MessageFamily } from "../sessions/message-family.ts";

export const agentLife: MessageFamily = {
  handlers: {
    async delete_agent_request({ agentId, requestId }, { world: { agents }, send }) {
      await agents.delete(agentId);
      send({ type: "agent_deleted", payload: { agentId, requestId } });
      return undefined;
    },
    async archive_agent_request({ agentId, requestId }, { world: { agents }, send }) {
      const archivedAt = new Date().toISOString();
      await agents.archive([agents.get(agentId)], archivedAt);
      send({ type: "agent_archived", payload: { agentId, archivedAt, requestId } });
      return undefined;
    },
    async close_items_request({ agentIds, terminalIds }, { world: { agents, terminals } }) {
      const archivedAt = new Date().toISOString();
      // An agent that is gone already must not keep the others from being closed.
      const known = agents.all.filter(({ id }) => agentIds.includes(id));
      await agents.archive(known, archivedAt);
      return {
        agents: known.map(({ id }) => ({ agentId: id, archivedAt })),
        terminals: terminalIds.map((terminalId) => ({ terminalId, success: terminals.kill(terminalId) })),
      };
    },
    async refresh_agent_request({ agentId, requestId }, { world: { agents, acpAgents }, send }) {
      const agent = agents.get(agentId);
      await acpAgents.reload(agentId);
      if (agent.snapshot.archivedAt) await agent.changeForGood({ archivedAt: null });
      const timelineSize = agent.timeline.maxSeq;
      send({ type: "status", payload: { status: "agent_refreshed", agentId, requestId, timelineSize } });
      return undefined;
    },
    async resume_agent_request({ handle, overrides, requestId }, { world: { agents }, send }) {
      if (Object.keys(overrides ?? {}).length > 0)
        throw new Error("This host takes an agent up as it was. Change it when it is there.");
      const sessionId = handle?.sessionId ?? "";
      const known = agents.all.find(({ snapshot }) => snapshot.persistence?.sessionId === sessionId);
      const agent = known ?? agents.get(sessionId);
      await agent.changeForGood({ archivedAt: null });
      const payload = { status: "agent_resumed", agent: agent.snapshot, agentId: agent.id, requestId };
      send({ type: "status", payload });
      return undefined;
    },
  },
};
