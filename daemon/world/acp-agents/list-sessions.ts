import { homedir } from "node:os";
import { client, type SessionInfo } from "@agentclientprotocol/sdk";
import type { AgentProgram } from "../agent-providers/agent-program.ts";
import { AgentProcess } from "./agent-process.ts";
import { describeAnswer } from "./describe-failure.ts";
import { introduce } from "./introduce.ts";

/** In milliseconds. Clients wait for a minute. */
const longestLook = 40_000;
/** No client asks for more. */
const mostSessions = 200;

/** The conversations that a program remembers and can take up again; none where it can't. It runs only as long. */
export async function listProgramSessions(program: AgentProgram): Promise<SessionInfo[]> {
  const process = new AgentProcess(program, homedir());
  const connection = client({ name: "ruvak" }).connect(process.stream);
  const timer = setTimeout(() => void process.end(), longestLook);
  try {
    const { agentCapabilities = {} } = await introduce(connection);
    const { sessionCapabilities, loadSession } = agentCapabilities;
    if (!sessionCapabilities?.list || !(loadSession || sessionCapabilities.resume)) return [];
    const sessions: SessionInfo[] = [];
    let cursor: string | null | undefined;
    do {
      const page = await connection.agent.request("session/list", cursor ? { cursor } : {});
      sessions.push(...page.sessions);
      cursor = page.nextCursor;
    } while (cursor && sessions.length < mostSessions);
    return sessions;
  } catch (error) {
    throw new Error(describeAnswer(error), { cause: error });
  } finally {
    clearTimeout(timer);
    await process.end();
    connection.close();
  }
}
