/** How the command lines of agents take up a session again. */
const resumeCommands = new Map([
  ["claude", (id: string) => `claude --resume ${id}`],
  ["codex", (id: string) => `codex resume ${id}`],
  ["copilot", (id: string) => `copilot --resume=${id}`],
  ["opencode", (id: string) => `opencode --session ${id}`],
  ["pi", (id: string) => `pi --session ${id}`],
]);

/** For pasting into a shell. Null where there is none, or the id could be read as something else. */
export function buildProviderCommand(provider: string, sessionId: string): string | null {
  // oxlint-disable-next-line no-control-regex -- they could end the line, and begin another command
  if (sessionId.startsWith("-") || /[\u0000-\u001f\u007f]/.test(sessionId)) return null;
  const isPlain = /^[\w.-]+$/.test(sessionId);
  return resumeCommands.get(provider)?.(isPlain ? sessionId : `'${sessionId.replaceAll("'", `'\\''`)}'`) ?? null;
}
