import type { OwnOptions } from "../agent-providers/tool-rules.ts";

interface ClaudeOptions extends OwnOptions {
  /** Goes behind its system prompt. */
  append: string;
  /** A folder outside of its workspace that it may read without asking. */
  readable: string;
  /** The settings that count, where not all of them do. */
  settingSources?: readonly string[] | undefined;
}

const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);

export function describeClaudeOptions({
  append,
  readable,
  settingSources,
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
  return {
    systemPrompt: { append },
    claudeCode: {
      // Its own word on whether it is at work, also when nobody has asked it for anything.
      emitRawSDKMessages: [{ type: "system", subtype: "session_state_changed" }],
      options: { ...options, ...lists, ...(settingSources && { settingSources }) },
    },
  };
}
