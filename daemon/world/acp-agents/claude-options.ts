import type { AgentCapabilities } from "@agentclientprotocol/sdk";
import type { OwnOptions } from "../agent-providers/tool-rules.ts";

/** Whether the program is Claude's adapter, which takes more than the protocol has. */
export const takesClaudeOptions = ({ _meta }: AgentCapabilities): boolean => Boolean(_meta?.["claudeCode"]);

interface ClaudeOptions extends OwnOptions {
  /** Goes behind its system prompt. */
  append: string;
  /** A folder outside of its workspace that it may read without asking. */
  readable: string;
}

const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);

export function describeClaudeOptions({
  append,
  readable,
  providerOptions = {},
  toolPolicy = { preapproved: [] },
  disallowedTools = [],
}: ClaudeOptions): Record<string, unknown> {
  const { allowedTools, disallowedTools: others, ...options } = providerOptions;
  const allowed = [
    ...listOf(allowedTools),
    `Read(/${readable}/**)`, // Two slashes stand for the root of the disk.
    ...toolPolicy.preapproved.map(({ server, tool }) => `mcp__${server}__${tool}`),
  ];
  const lists = { allowedTools: allowed, disallowedTools: [...listOf(others), ...disallowedTools] };
  return { systemPrompt: { append }, claudeCode: { options: { ...options, ...lists } } };
}
