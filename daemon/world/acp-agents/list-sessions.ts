import { homedir } from "node:os";
import { client, type ClientConnection, type SessionInfo } from "@agentclientprotocol/sdk";
import { createFewAtOnce } from "../../../src/base/few-at-once.ts";
import type { AgentProgram } from "../agent-providers/agent-program.ts";
import { AgentProcess } from "./agent-process.ts";
import { describeAnswer } from "./describe-failure.ts";
import { introduce } from "./introduce.ts";

/** In milliseconds. Clients wait for a minute. */
const longestLook = 40_000;
/** No client asks for more. */
const mostSessions = 200;
const mostFoldersAtOnce = 8;

/**
 * The conversations that a program remembers and can take up again; none where it can't. The program runs only for this
 * question. Many programs tell only of those that were had in one folder, so they are asked for each of these.
 */
export async function listProgramSessions(program: AgentProgram, folders: readonly string[]): Promise<SessionInfo[]> {
  const process = new AgentProcess(program, homedir());
  const connection = client({ name: "ruvak" }).connect(process.stream);
  const timer = setTimeout(() => void process.end(), longestLook);
  try {
    const { agentCapabilities = {} } = await introduce(connection);
    const { sessionCapabilities, loadSession } = agentCapabilities;
    if (!sessionCapabilities?.list || !(loadSession || sessionCapabilities.resume)) return [];
    const everywhere = await listIn(connection);
    // A program that lists all its sessions may refuse to list those of one folder.
    const inTurn = createFewAtOnce(mostFoldersAtOnce);
    const lists = await Promise.all(folders.map((cwd) => inTurn(() => listIn(connection, cwd)).catch(() => [])));
    const byId = new Map([everywhere, ...lists].flat().map((session) => [session.sessionId, session]));
    return [...byId.values()];
  } catch (error) {
    throw new Error(describeAnswer(error), { cause: error });
  } finally {
    clearTimeout(timer);
    await process.end();
    connection.close();
  }
}

async function listIn({ agent }: ClientConnection, cwd?: string): Promise<SessionInfo[]> {
  const sessions: SessionInfo[] = [];
  let cursor: string | null | undefined;
  do {
    const page = await agent.request("session/list", { ...(cwd && { cwd }), ...(cursor && { cursor }) });
    sessions.push(...page.sessions);
    cursor = page.nextCursor;
  } while (cursor && sessions.length < mostSessions);
  return sessions;
}
