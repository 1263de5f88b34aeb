/**
 * By built-in provider: what speaks the Agent Client Protocol for it. Its own program, or one that translates between
 * the two.
 */
export const builtinPrograms: ReadonlyMap<string, readonly string[]> = new Map([
  ["claude", ["claude-code-acp"]],
  ["codex", ["codex-acp"]],
  ["copilot", ["copilot", "--acp"]],
  ["opencode", ["opencode", "acp"]],
  ["pi", ["pi-acp"]],
  ["omp", ["omp", "acp"]],
]);
