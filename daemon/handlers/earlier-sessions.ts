import { realpath } from "node:fs/promises";
import { join, relative } from "node:path";
import { toErrorMessage } from "../../src/base/error-message.ts";
import { joinRun } from "../../src/base/join-run.ts";
import { newId } from "../../src/base/random.ts";
import { findDemoFolder } from "../demo/make-demo.ts";
import type { MessageFamily } from "../sessions/message-family.ts";
import { findInstalled } from "../world/agent-providers/agent-program.ts";
import { listRecentSessions } from "../world/agent-providers/recent-sessions.ts";
import type { Agent } from "../world/agents/agent.ts";
import { PastPace } from "../world/agents/pace.ts";
import { isBlockedFolder } from "../world/checkouts/strangers-folders.ts";
import { openWorkspace } from "../world/workspaces/make-workspace.ts";
import { sortBy } from "../world/sort-by.ts";
import type { World } from "../world/world.ts";

/** A conversation that was held in a provider's own tool. */
interface EarlierSession {
  providerId: string;
  handle: string;
  cwd: string;
  title: string | null;
  /** Empty when its program does not tell. */
  lastActivityAt: string;
  /** As far as it is known without opening it. */
  exchanges: readonly (readonly [string, string])[];
}

const minute = 60_000;
type SessionName = Pick<EarlierSession, "providerId" | "handle">;
const keyOf = ({ providerId, handle }: SessionName) => `session ${providerId} ${handle}`;

/** An agent of this host can be the one who had the conversation. */
const findImported = ({ agents }: World, session: SessionName) =>
  agents.all.find(
    ({ creationKey, snapshot: { provider, persistence } }) =>
      creationKey === keyOf(session) ||
      (provider === session.providerId && persistence?.nativeHandle === session.handle),
  );
const isWithin = (folder: string, root: string) => !relative(root, folder).startsWith("..");
const matches = ({ title, exchanges }: EarlierSession, query: string) =>
  [title ?? "", ...exchanges.flat()].some((text) => text.toLowerCase().includes(query.trim().toLowerCase()));

async function listEarlierSessions(world: World, providerId: string): Promise<EarlierSession[]> {
  const { providers, acpAgents, projects, workspaces, questions } = world;
  const program = providers.findProgram(providerId);
  if (program) {
    if (!findInstalled(program)) return [];
    const roots = projects.all.map(({ root }) => root);
    const openFolders = workspaces.directory.entries.map(({ workspaceDirectory }) => workspaceDirectory);
    // Some programs run what a folder has for them as soon as they are asked about it.
    const folders = [...new Set([...roots, ...openFolders])].filter((folder) => !isBlockedFolder(folder));
    const listed = await acpAgents.listSessions(providerId, folders);
    const conversations = listed.filter(({ cwd }) => !isWithin(cwd, questions.folder));
    return conversations.map(({ sessionId, cwd, title, updatedAt }) => ({
      providerId,
      handle: sessionId,
      cwd,
      title: title ?? null,
      lastActivityAt: updatedAt ?? "",
      exchanges: [],
    }));
  }
  // Beside the true ones of a person's own projects, invented ones would only be in the way.
  const demo = await realpath(findDemoFolder(world)).catch(() => "");
  const sessions = listRecentSessions(providers, providerId);
  if (!projects.all.some(({ root }) => root === demo)) return [];
  return sessions.map(({ handle, folder, title, minutesAgo, exchanges }) => ({
    providerId,
    handle,
    cwd: join(demo, folder),
    title,
    lastActivityAt: new Date(Date.now() - minutesAgo * minute).toISOString(),
    exchanges,
  }));
}

/** Where a new agent is to work. Without either it is where the conversation was held. */
interface Place {
  workspaceId?: string | undefined;
  cwd?: string | undefined;
}

/** Makes an agent that knows what was said in the session, and shows it. */
async function importSession(world: World, session: EarlierSession, workspaceId: string, cwd: string): Promise<Agent> {
  const { agents, acpAgents, providers, pace } = world;
  const { providerId, handle, title, exchanges, lastActivityAt } = session;
  const past = new PastPace(new Date(lastActivityAt || Date.now()));
  const config = { provider: providerId, cwd, title: title ?? exchanges[0]?.[0] };
  const agent = await agents.create({ id: newId(), config, workspaceId, creationKey: keyOf(session) }, past);
  if (providers.findProgram(providerId)) {
    try {
      await acpAgents.takeUp(agent.id, handle);
    } catch (error) {
      await agents.delete(agent.id);
      throw error;
    }
  }
  for (const [question, reply] of exchanges) {
    agent.record({ type: "user_message", text: question, messageId: newId() });
    await past.wait(minute);
    agent.record({ type: "assistant_message", text: reply, messageId: newId() });
    await past.wait(minute);
  }
  agent.change({ lastUserMessageAt: past.now().toISOString() });
  agent.pace = pace;
  return agent;
}

/**
 * The agent that had the conversation, or a new one. Several windows that ask at once get the same, as does a request whose
 * answer was lost: two agents would share a memory.
 */
function openSession(world: World, name: SessionName, place: Place): Promise<Agent> {
  return joinRun(world.agents.imports, keyOf(name), () => findOrImport(world, name, place));
}

async function findOrImport(world: World, name: SessionName, { workspaceId, cwd }: Place): Promise<Agent> {
  const known = findImported(world, name);
  if (known && !known.snapshot.archivedAt) return known;
  const sessions = await listEarlierSessions(world, name.providerId);
  const session = sessions.find(({ handle }) => handle === name.handle);
  if (!session) throw new Error("This conversation can't be found any more.");
  const workspace = workspaceId
    ? world.workspaces.describe(workspaceId)
    : await openWorkspace(world, cwd ?? session.cwd);
  if (!known) return importSession(world, session, workspace.id, workspace.workspaceDirectory);
  await known.changeForGood({ archivedAt: null });
  return known;
}

export const earlierSessions: MessageFamily = {
  features: ["importSessionWorkspaceTarget", "importSessionSearch"],
  handlers: {
    async fetch_recent_provider_sessions_request(message, { world }) {
      const { cwd, since = "", limit = 200, query = "" } = message;
      const providerErrors: { provider: string; message: string }[] = [];
      const wanted = message.providers ?? world.providers.known.map(({ provider }) => provider);
      const lists = await Promise.all(
        wanted.map((provider) =>
          listEarlierSessions(world, provider).catch((error: unknown) => {
            providerErrors.push({ provider, message: toErrorMessage(error) });
            return [];
          }),
        ),
      );
      const all = lists.flat().filter((session) => matches(session, query) && (!cwd || isWithin(session.cwd, cwd)));
      // A program tells of one folder after the other, and the limit is to cut off the oldest.
      const found = sortBy(all, [{ key: "time", direction: "desc" }], { time: ({ lastActivityAt }) => lastActivityAt });
      const entries = found
        .filter((session) => !findImported(world, session) && session.lastActivityAt >= since)
        .map(({ providerId, handle, exchanges, ...session }) => ({
          ...session,
          providerId,
          providerLabel: world.providers.get(providerId).label ?? providerId,
          providerHandleId: handle,
          firstPromptPreview: exchanges[0]?.[0] ?? null,
          lastPromptPreview: exchanges.at(-1)?.[0] ?? null,
        }));
      const filteredAlreadyImportedCount = found.filter((session) => findImported(world, session)).length;
      return { entries: entries.slice(0, limit), filteredAlreadyImportedCount, providerErrors };
    },
    async import_agent_request(message, { world, send }) {
      const { requestId, providerId = message.provider ?? "", providerHandleId = message.sessionId ?? "" } = message;
      const agent = await openSession(world, { providerId, handle: providerHandleId }, message);
      if (message.labels) agent.change({ labels: message.labels });
      const payload = { status: "agent_resumed", agent: agent.snapshot, agentId: agent.id, requestId };
      send({ type: "status", payload });
      return undefined;
    },
  },
};
