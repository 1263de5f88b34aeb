import { join, relative } from "node:path";
import { toErrorMessage } from "../../src/base/error-message.ts";
import { newId } from "../../src/base/random.ts";
import type { MessageFamily } from "../sessions/message-family.ts";
import { listRecentSessions, type RecentSession } from "../world/agent-providers/recent-sessions.ts";
import type { Agent } from "../world/agents/agent.ts";
import { PastPace } from "../world/agents/pace.ts";
import type { World } from "../world/world.ts";
import { openWorkspace } from "../world/workspaces/make-workspace.ts";

const minute = 60_000;
const sessionKey = ({ providerId, handle }: RecentSession) => `session ${providerId} ${handle}`;
const isImported = ({ agents }: World, session: RecentSession) =>
  agents.all.some(({ creationKey }) => creationKey === sessionKey(session));

const folderOf = ({ projects, home }: World, { folder }: RecentSession) => join(projects.all[0]?.root ?? home, folder);
const isWithin = (folder: string, root: string) => !relative(root, folder).startsWith("..");
const matches = ({ title, exchanges }: RecentSession, query: string) =>
  [title, ...exchanges.flat()].some((text) => text?.toLowerCase().includes(query.trim().toLowerCase()));

/** Makes an agent that knows what was said in the session. */
async function importSession(world: World, session: RecentSession, workspaceId: string, cwd: string): Promise<Agent> {
  const pace = new PastPace(new Date(Date.now() - session.minutesAgo * minute));
  const config = { provider: session.providerId, cwd, title: session.title ?? session.exchanges[0]?.[0] };
  const agent = await world.agents.create({ id: newId(), config, workspaceId, creationKey: sessionKey(session) }, pace);
  for (const [question, reply] of session.exchanges) {
    agent.record({ type: "user_message", text: question, messageId: newId() });
    await pace.wait(minute);
    agent.record({ type: "assistant_message", text: reply, messageId: newId() });
    await pace.wait(minute);
  }
  agent.change({ lastUserMessageAt: pace.now().toISOString() });
  agent.pace = world.pace;
  return agent;
}

export const agentLife: MessageFamily = {
  features: ["importSessionWorkspaceTarget", "importSessionSearch"],
  handlers: {
    async delete_agent_request({ agentId, requestId }, { world: { agents }, send }) {
      await agents.delete(agentId);
      send({ type: "agent_deleted", payload: { agentId, requestId } });
      return undefined;
    },
    archive_agent_request({ agentId, requestId }, { world: { agents }, send }) {
      const archivedAt = new Date().toISOString();
      agents.get(agentId).archive(archivedAt);
      send({ type: "agent_archived", payload: { agentId, archivedAt, requestId } });
      return undefined;
    },
    close_items_request({ agentIds, terminalIds }, { world: { agents, terminals } }) {
      const archivedAt = new Date().toISOString();
      // One that is gone already keeps none of the others open.
      const known = agents.all.filter(({ id }) => agentIds.includes(id));
      for (const agent of known) agent.archive(archivedAt);
      return {
        agents: known.map(({ id }) => ({ agentId: id, archivedAt })),
        terminals: terminalIds.map((terminalId) => ({ terminalId, success: terminals.kill(terminalId) })),
      };
    },
    refresh_agent_request({ agentId, requestId }, { world: { agents }, send }) {
      const agent = agents.get(agentId);
      if (agent.snapshot.archivedAt) agent.change({ archivedAt: null });
      const timelineSize = agent.timeline.maxSeq;
      send({ type: "status", payload: { status: "agent_refreshed", agentId, requestId, timelineSize } });
      return undefined;
    },
    resume_agent_request({ handle, requestId }, { world: { agents }, send }) {
      const agent = agents.get(handle?.sessionId ?? "");
      agent.change({ archivedAt: null });
      const payload = { status: "agent_resumed", agent: agent.snapshot, agentId: agent.id, requestId };
      send({ type: "status", payload });
      return undefined;
    },

    fetch_recent_provider_sessions_request(message, { world }) {
      const { cwd, since = "", limit = 200, query = "" } = message;
      const providerErrors: { provider: string; message: string }[] = [];
      const sessions = (message.providers ?? world.providers.known.map(({ provider }) => provider)).flatMap(
        (provider) => {
          try {
            return listRecentSessions(world.providers, provider);
          } catch (error) {
            providerErrors.push({ provider, message: toErrorMessage(error) });
            return [];
          }
        },
      );
      const wanted = sessions.filter(
        (session) => matches(session, query) && (!cwd || isWithin(folderOf(world, session), cwd)),
      );
      const entries = wanted
        .filter((session) => !isImported(world, session))
        .map((session) => ({
          providerId: session.providerId,
          providerLabel: world.providers.get(session.providerId).label ?? session.providerId,
          providerHandleId: session.handle,
          cwd: folderOf(world, session),
          title: session.title,
          firstPromptPreview: session.exchanges[0]?.[0] ?? null,
          lastPromptPreview: session.exchanges.at(-1)?.[0] ?? null,
          lastActivityAt: new Date(Date.now() - session.minutesAgo * minute).toISOString(),
        }))
        .filter(({ lastActivityAt }) => lastActivityAt >= since);
      const filteredAlreadyImportedCount = wanted.filter((session) => isImported(world, session)).length;
      return { entries: entries.slice(0, limit), filteredAlreadyImportedCount, providerErrors };
    },
    async import_agent_request(message, { world, send }) {
      const { requestId, providerId = message.provider ?? "", providerHandleId = message.sessionId } = message;
      const session = listRecentSessions(world.providers, providerId).find(({ handle }) => handle === providerHandleId);
      if (!session) throw new Error("This conversation can't be found any more.");
      const folder = message.cwd ?? folderOf(world, session);
      const workspace = message.workspaceId
        ? world.workspaces.describe(message.workspaceId)
        : await openWorkspace(world, folder);
      const agent = await importSession(world, session, workspace.id, workspace.workspaceDirectory);
      if (message.labels) agent.change({ labels: message.labels });
      const payload = { status: "agent_resumed", agent: agent.snapshot, agentId: agent.id, requestId };
      send({ type: "status", payload });
      return undefined;
    },
  },
};
