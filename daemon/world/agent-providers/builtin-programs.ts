import { findInstalled } from "./agent-program.ts";

/**
 * By built-in provider: what speaks the Agent Client Protocol for it. Its own program, or one that translates between
 * the two. Claude's translator has changed its name, and many have the older one.
 */
const builtinPrograms: ReadonlyMap<string, readonly [readonly string[], ...(readonly string[])[]]> = new Map([
  ["claude", [["claude-agent-acp"], ["claude-code-acp"]]],
  ["codex", [["codex-acp"]]],
  ["copilot", [["copilot", "--acp"]]],
  ["opencode", [["opencode", "acp"]]],
  ["pi", [["pi-acp"]]],
  ["omp", [["omp", "acp"]]],
]);

/** The command of the first that is installed, and of the first where none is. */
export function findBuiltinCommand(
  provider: string,
  env: Readonly<Record<string, string>>,
): readonly string[] | undefined {
  const [newest, ...older] = builtinPrograms.get(provider) ?? [];
  const isThere = (command: readonly string[]) => findInstalled({ command, env });
  return older.length === 0 || !newest || isThere(newest) ? newest : (older.find(isThere) ?? newest);
}
