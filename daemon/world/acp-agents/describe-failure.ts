import { RequestError, type AuthMethod } from "@agentclientprotocol/sdk";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { writeCommandLine, type AgentProgram } from "../agent-providers/agent-program.ts";

export function isLoginWanted(error: unknown): boolean {
  return error instanceof RequestError && error.code === RequestError.authRequired().code;
}

/** Says what to type, and where. */
export function describeLogin({ command }: AgentProgram, methods: readonly AuthMethod[] = []): string {
  const terminalWay = methods.find((method) => "type" in method && method.type === "terminal");
  const args = terminalWay && "args" in terminalWay ? [...command, ...(terminalWay.args ?? [])] : command.slice(0, 1);
  const ways = methods.map(({ name }) => name).join(", ");
  return `The agent wants you to log in first${ways && ` (${ways})`}. Type this in a terminal on this machine, then send your message again: ${writeCommandLine(args)}`;
}

/** An error that the agent has answered with. */
export function describeAnswer(error: unknown): string {
  const data = error instanceof RequestError ? error.data : undefined;
  const details = typeof data === "object" && data !== null && "details" in data ? data.details : data;
  const message = toErrorMessage(error);
  return typeof details === "string" && !message.includes(details) ? `${message}\n${details}` : message;
}
