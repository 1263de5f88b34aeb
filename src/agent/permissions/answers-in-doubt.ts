import { DaemonConnectionError, RequestNotSentError } from "@/client/errors";
import type { AgentPermissionResponse } from "@/protocol/agent-permissions";
import { hasCounted } from "./has-counted";

export interface GivenAnswer {
  response: AgentPermissionResponse;
  /** As the person knows it. */
  words: string;
}

/**
 * By the key of their request, in the order in which they were given. They are kept for good: the host's word may come at any
 * time, and few answers are ever in doubt.
 */
const inDoubt = new Map<string, readonly GivenAnswer[]>();

/** For an answer that failed. Gives whether it may still reach the agent, or has done so already. */
export function noteInDoubt(key: string, answer: GivenAnswer, error: unknown): boolean {
  if (!(error instanceof DaemonConnectionError) || error instanceof RequestNotSentError) return false;
  inDoubt.set(key, [...(inDoubt.get(key) ?? []), answer]);
  return true;
}

/** The answer from here that the agent has got after all, if this is what was decided. */
export function findArrived(key: string, decided: AgentPermissionResponse): string | undefined {
  return inDoubt.get(key)?.find(({ response }) => hasCounted(response, decided))?.words;
}

/** Whether the person has changed their mind since, and an earlier answer or another person was faster. */
export function isOvertaken(key: string, decided: AgentPermissionResponse): boolean {
  const last = inDoubt.get(key)?.at(-1);
  return last !== undefined && !hasCounted(last.response, decided);
}
