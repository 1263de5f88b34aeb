import { withEntry } from "./preserve-identity.ts";
import type { SessionState } from "./session-state.ts";

/** What the session store holds beside its actions. */
export interface SessionData {
  /** By server id, which a host chooses for itself. */
  sessions: ReadonlyMap<string, SessionState>;
  /** When each agent last did something, on all hosts. */
  agentLastActivity: ReadonlyMap<string, Date>;
}

/** How actions read and change the store. Fields given back as they are change nothing, and no listener is called. */
export interface SessionAccess {
  read: () => SessionData;
  write: (change: (data: SessionData) => Partial<SessionData>) => void;
  /** Changes one host's part. Does nothing for a host without a session. */
  update: (serverId: string, change: (session: SessionState) => Partial<SessionState>) => void;
}

/** The same record when it has these fields already. */
export function replaceFields<Fields extends object>(record: Fields, changes: Partial<Fields>): Fields {
  const names = Object.keys(changes) as (keyof Fields)[];
  return names.every((name) => changes[name] === record[name]) ? record : { ...record, ...changes };
}

export function createSessionAccess({ read, write }: Pick<SessionAccess, "read" | "write">): SessionAccess {
  return {
    read,
    write,
    update: (serverId, change) =>
      write(({ sessions }) => {
        const session = sessions.get(serverId);
        if (!session) return {};
        const changed = replaceFields(session, change(session));
        return changed === session ? {} : { sessions: withEntry(sessions, serverId, changed) };
      }),
  };
}
