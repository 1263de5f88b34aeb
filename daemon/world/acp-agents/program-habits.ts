import type { InitializeResponse } from "@agentclientprotocol/sdk";

/** What sets a program apart from the others that speak the protocol. */
export interface ProgramHabits {
  isGemini: boolean;
  /**
   * Translates for Claude, which it starts as another program. After a stop that still does what it was told while it was at
   * work, and nobody hears of it.
   */
  isClaude: boolean;
  /** Takes all of Claude's own options. Its first translator did not. */
  takesClaudeOptions: boolean;
  /**
   * After a stop or a limit it answers the next message at once, and does what that says only with the message after it.
   */
  isBehindAfterStop: boolean;
  /** The same after a failure. */
  isBehindAfterFailure: boolean;
  /** Hears nothing of Claude but while it has a message to answer. */
  isDeafAtRest: boolean;
}

/** Goes by what the program says of itself when it is greeted. What it was started as may be a script around it. */
export function readHabits({ agentInfo, agentCapabilities }: Partial<InitializeResponse> = {}): ProgramHabits {
  const name = agentInfo?.name;
  const { _meta: extensions } = agentCapabilities ?? {};
  const takesClaudeOptions = Boolean(extensions?.["claudeCode"]);
  const [, version] = (takesClaudeOptions && /^0\.(\d+)/.exec(agentInfo?.version ?? "")) || [];
  return {
    isGemini: name === "gemini-cli",
    isClaude: takesClaudeOptions || name === "@zed-industries/claude-code-acp",
    takesClaudeOptions,
    isBehindAfterStop: name === "@zed-industries/claude-agent-acp",
    isBehindAfterFailure: Number(version) < 37,
    isDeafAtRest: Number(version) < 46,
  };
}
