/*
 * Keeps the time of each agent's last activity in the session store, by two routes. Single reports
 * wait in the coalescer and come back through `commitActivityUpdates`, which lets a time move
 * forward only. A batch skips the coalescer and writes at once, without comparing which time is
 * later. Both return an empty patch when nothing differs, so the stored map keeps its identity.
 */
import type { AgentLastActivityCoalescer } from "./last-activity-coalescer.ts";
import { applyChange, type Change } from "./map-setter.ts";
import type { SessionAccess, SessionData } from "./session-access.ts";

type Times = SessionData["agentLastActivity"];

/**
 * Two Date objects for the same moment are not `===`, so their milliseconds are compared.
 */
const isSameTime = (one: Date | undefined, other: Date | undefined) => one?.getTime() === other?.getTime();

export type LastActivityActions = ReturnType<typeof lastActivityActions>;

export function lastActivityActions({ write }: SessionAccess, coalescer: AgentLastActivityCoalescer) {
  function commitActivityUpdates(updates: Times): void {
    write(({ agentLastActivity }) => {
      const newer = [...updates].filter(([agentId, time]) => {
        const known = agentLastActivity.get(agentId);
        // An equal time is not newer: with 10:05 stored, both 10:03 and 10:05 are dropped.
        return !known || known < time;
      });
      return newer.length > 0 ? { agentLastActivity: new Map([...agentLastActivity, ...newer]) } : {};
    });
  }
  // Until this runs, a flush hands its times to a function that does nothing, and they are lost.
  coalescer.setCommitter(commitActivityUpdates);

  return {
    /** Gathered with others, and never moves a time back. */
    setAgentLastActivity: (agentId: string, time: Date): void => coalescer.enqueue(agentId, time),
    flushAgentLastActivity: (): void => coalescer.flushNow(),
    /** Replaces them all: times may move back, and agents may lose theirs. */
    setAgentLastActivityBatch: (change: Change<Times>): void =>
      write(({ agentLastActivity: before }) => {
        const next = applyChange(change, before);
        const isSame =
          next.size === before.size && [...next].every(([agentId, time]) => isSameTime(before.get(agentId), time));
        // The copy keeps later changes to the caller's own map out of the store.
        return isSame ? {} : { agentLastActivity: new Map(next) };
      }),
  };
}
