import { getAgentDirectory, type AgentDirectoryEntry } from "./agent-directory-entry.ts";
import type { AgentLastActivityCoalescer } from "./last-activity-coalescer.ts";
import { applyChange, type Change } from "./map-setter.ts";
import type { SessionStore } from "./session-store.ts";

type Times = ReadonlyMap<string, Date>;

const isSameTime = (one: Date | undefined, other: Date | undefined) => one?.getTime() === other?.getTime();

export interface LastActivityActions {
  /** Gathered with others, and never moves a time back. */
  setAgentLastActivity: (agentId: string, time: Date) => void;
  /** Replaces them all: times may move back, and agents may lose theirs. */
  setAgentLastActivityBatch: (change: Change<Times>) => void;
  flushAgentLastActivity: () => void;
  getAgentDirectory: (serverId: string) => AgentDirectoryEntry[] | undefined;
}

export function lastActivityActions(store: SessionStore, coalescer: AgentLastActivityCoalescer): LastActivityActions {
  coalescer.setCommitter((updates) =>
    store.setState((state) => {
      const newer = [...updates].filter(([agentId, time]) => {
        const known = state.agentLastActivity.get(agentId);
        return !known || known < time;
      });
      return newer.length > 0 ? { agentLastActivity: new Map([...state.agentLastActivity, ...newer]) } : state;
    }),
  );
  return {
    setAgentLastActivity: (agentId, time) => coalescer.enqueue(agentId, time),
    flushAgentLastActivity: () => coalescer.flushNow(),
    setAgentLastActivityBatch: (change) =>
      store.setState((state) => {
        const before = state.agentLastActivity;
        const next = applyChange(change, before);
        const isSame =
          next.size === before.size && [...next].every(([agentId, time]) => isSameTime(before.get(agentId), time));
        return isSame ? state : { agentLastActivity: new Map(next) };
      }),
    getAgentDirectory: (serverId) => getAgentDirectory(store.getState(), serverId),
  };
}
