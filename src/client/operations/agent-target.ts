import type { RequestOptions } from "../requests/requests.ts";

/** One agent, and how to ask for it: `(id)`, `(id, requestId)`, `(id, options)` or `({ agentId, ...options })`. */
export type AgentTarget<Options extends RequestOptions> =
  | [agentId: string, how?: string | Options]
  | [target: { agentId: string } & Options];

export function readAgentTarget<Options extends RequestOptions>(
  target: AgentTarget<Options>,
): { agentId: string } & Partial<Options>;
export function readAgentTarget([agent, how]: AgentTarget<RequestOptions>): { agentId: string } & RequestOptions {
  if (typeof agent !== "string") return agent;
  return { agentId: agent, ...(typeof how === "string" ? { requestId: how } : how) };
}
