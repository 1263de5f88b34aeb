import { setTimeout as sleep } from "node:timers/promises";
import { client, type SessionUpdate } from "@agentclientprotocol/sdk";
import type { AgentProgram } from "../agent-providers/agent-program.ts";
import type { ProviderOffer } from "../agent-providers/provider-offers.ts";
import { AgentProcess } from "./agent-process.ts";
import { describeCommands } from "./describe-commands.ts";
import { describeAnswer, describeLogin, isLoginWanted } from "./describe-failure.ts";
import { describeOffer, readOptions } from "./describe-options.ts";
import { dropSession, unkeptByClaude, unkeptByOpenCode } from "./drop-session.ts";
import { introduce } from "./introduce.ts";

/** In milliseconds. A first start may take half of it, and clients wait for two minutes. */
const longestStart = 90_000;
/** In milliseconds: how long an agent may take to tell its commands once its session is there. */
const longestList = 2000;

/**
 * Has a program say what its agents can be made with, which it does only in a session. The folder must not be a
 * project's: what that has agents run would run without its person's yes.
 */
export async function hearOffer(
  program: AgentProgram,
  folder: string,
  known: Pick<ProviderOffer, "models">,
  signal: AbortSignal,
): Promise<Partial<ProviderOffer>> {
  const started = new AgentProcess({ ...program, env: { ...program.env, ...unkeptByOpenCode } }, folder);
  const { promise: commands, resolve: tellCommands } = Promise.withResolvers<ProviderOffer["commands"]>();
  const hear = (update: SessionUpdate) => {
    if (update.sessionUpdate === "available_commands_update") tellCommands(describeCommands(update));
  };
  const connection = client({ name: "ruvak" })
    .onNotification("session/update", ({ params }) => hear(params.update))
    .connect(started.stream);
  const end = () => void started.end();
  const timer = setTimeout(end, longestStart);
  signal.addEventListener("abort", end);
  let authMethods: Awaited<ReturnType<typeof introduce>>["authMethods"];
  try {
    const facts = await introduce(connection);
    authMethods = facts.authMethods;
    const answer = await connection.agent.request("session/new", {
      cwd: folder,
      mcpServers: [],
      _meta: { claudeCode: { options: unkeptByClaude } },
    });
    const told = await Promise.race([commands, sleep(longestList, undefined, { ref: false })]);
    await dropSession(connection, answer.sessionId, facts.agentCapabilities);
    return { ...describeOffer(readOptions(answer), known), ...(told && { commands: told }) };
  } catch (error) {
    if (isLoginWanted(error)) throw new Error(describeLogin(program, authMethods ?? []), { cause: error });
    const reason = connection.signal.aborted ? await started.explainEnd() : describeAnswer(error);
    throw new Error(reason, { cause: error });
  } finally {
    clearTimeout(timer);
    signal.removeEventListener("abort", end);
    await started.end();
    connection.close();
  }
}
