import type { AgentCapabilities } from "@agentclientprotocol/sdk";

/** Whether the program is Claude's adapter, which takes more than the protocol has. */
export const takesClaudeOptions = ({ _meta }: AgentCapabilities): boolean => Boolean(_meta?.["claudeCode"]);

interface ClaudeOptions {
  /** Goes behind its system prompt. */
  append: string;
  /** A folder outside of its workspace that it may read without asking. */
  readable: string;
}

export function describeClaudeOptions({ append, readable }: ClaudeOptions): Record<string, unknown> {
  // Two slashes stand for the root of the disk.
  const allowedTools = [`Read(/${readable}/**)`];
  return { systemPrompt: { append }, claudeCode: { options: { allowedTools } } };
}
