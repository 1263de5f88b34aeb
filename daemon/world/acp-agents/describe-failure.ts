import { RequestError, type AuthMethod } from "@agentclientprotocol/sdk";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { parseJson } from "../../../src/base/parse-json.ts";
import { writeCommandLine, type AgentProgram } from "../agent-providers/agent-program.ts";

export function isLoginWanted(error: unknown): boolean {
  return error instanceof RequestError && error.code === RequestError.authRequired().code;
}

/** What Claude's adapters say, from the newest to the oldest. */
const endOfSession =
  /session not found|start a new session|session did not end in result|process ?(exited|terminated|transport)/i;

/** Whether the program goes on without the session, as one does whose own program for it has ended. */
export function isSessionLost(error: unknown, sessionId: string): boolean {
  if (!(error instanceof RequestError)) return false;
  const isMissing = error.code === RequestError.resourceNotFound().code;
  if (isMissing && JSON.stringify(error.data ?? "").includes(sessionId)) return true;
  return error.code === RequestError.internalError().code && endOfSession.test(describeAnswer(error));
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
  const details = error instanceof RequestError ? readReason(error.data) : undefined;
  const message = readReason(toErrorMessage(error)) ?? "";
  return details && !message.includes(details) ? `${message}\n${details}` : message;
}

/** Many agents pass on what their model's server has said as it came: JSON, with JSON in it. */
function readReason(said: unknown): string | undefined {
  if (typeof said === "string") return readReason(said.startsWith("{") ? parseJson(said) : undefined) ?? said;
  if (typeof said !== "object" || said === null) return undefined;
  const { error, details, message }: { error?: unknown; details?: unknown; message?: unknown } = said;
  return readReason(error) ?? readReason(details) ?? readReason(message);
}
