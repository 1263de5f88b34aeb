import { LRUCache } from "@/base/lru-cache";
import type { TerminalState } from "@/protocol/terminal-records";

interface OneTerminal {
  terminalId: string;
}

/** What the terminals of one workspace directory last showed: for the moment until their host has answered again. */
export interface WorkspaceTerminalSession {
  snapshots: {
    get: (terminal: OneTerminal) => TerminalState | undefined;
    set: (snapshot: OneTerminal & { state: TerminalState }) => void;
    clear: (terminal: OneTerminal) => void;
  };
}

const sessions = new LRUCache<string, WorkspaceTerminalSession>(20);

/** The same one as long as it is kept. */
export function getWorkspaceTerminalSession({ scopeKey }: { scopeKey: string }): WorkspaceTerminalSession {
  const kept = sessions.get(scopeKey);
  if (kept) return kept;
  const states = new LRUCache<string, TerminalState>(10);
  const session: WorkspaceTerminalSession = {
    snapshots: {
      get: ({ terminalId }) => states.get(terminalId),
      set: ({ terminalId, state }) => states.set(terminalId, state),
      clear: ({ terminalId }) => states.delete(terminalId),
    },
  };
  sessions.set(scopeKey, session);
  return session;
}

export function terminalScopeKey({ serverId, cwd }: { serverId: string; cwd: string }): string {
  return `${serverId}:${cwd}`;
}
