import { createStore, type StoreApi } from "zustand/vanilla";
import { directoryActions, type DirectoryActions } from "./directory-actions.ts";
import { hostActions, type HostActions } from "./host-actions.ts";
import { lastActivityActions, type LastActivityActions } from "./last-activity-actions.ts";
import { createAgentLastActivityCoalescer } from "./last-activity-coalescer.ts";
import type { SessionState } from "./session-state.ts";
import { submissionActions, type SubmissionActions } from "./submission-actions.ts";
import { timelineActions, type TimelineActions } from "./timeline-actions.ts";

export interface SessionStoreState
  extends HostActions, TimelineActions, SubmissionActions, DirectoryActions, LastActivityActions {
  /** By server id. */
  sessions: Readonly<Record<string, SessionState>>;
  /** When each agent last did something, on all hosts. */
  agentLastActivity: ReadonlyMap<string, Date>;
}

export type SessionStore = StoreApi<SessionStoreState>;

/** What the actions share: one host's part of the state, and the one way to change it. */
export interface SessionAccess {
  store: SessionStore;
  get: (serverId: string) => SessionState | undefined;
  /**
   * Replaces the fields that `change` returns. Nothing happens, and nobody is told, where the host has no session and
   * where the fields are the ones that it has.
   */
  update: (serverId: string, change: (session: SessionState) => Partial<SessionState>) => void;
}

function createAccess(store: SessionStore): SessionAccess {
  return {
    store,
    get: (serverId) => store.getState().sessions[serverId],
    update: (serverId, change) =>
      store.setState((state) => {
        const session = state.sessions[serverId];
        if (!session) return state;
        const changes = change(session);
        const names = Object.keys(changes) as (keyof SessionState)[];
        if (names.every((name) => changes[name] === session[name])) return state;
        return { sessions: { ...state.sessions, [serverId]: { ...session, ...changes } } };
      }),
  };
}

export function createSessionStore(): SessionStore {
  const coalescer = createAgentLastActivityCoalescer();
  return createStore<SessionStoreState>()((_set, _get, store) => {
    const access = createAccess(store);
    return {
      sessions: {},
      agentLastActivity: new Map(),
      ...hostActions(access, coalescer),
      ...timelineActions(access),
      ...submissionActions(access),
      ...directoryActions(access),
      ...lastActivityActions(store, coalescer),
    };
  });
}

/** What the app holds of all its hosts. Screens read it through `useSessionStore`. */
export const sessionStore = createSessionStore();
