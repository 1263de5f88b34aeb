import { createStore, type StoreApi } from "zustand/vanilla";
import { directoryActions, type DirectoryActions } from "./directory-actions.ts";
import { hostActions, type HostActions } from "./host-actions.ts";
import { lastActivityActions, type LastActivityActions } from "./last-activity-actions.ts";
import { createAgentLastActivityCoalescer } from "./last-activity-coalescer.ts";
import { createSessionAccess, replaceFields, type SessionData } from "./session-access.ts";
import { submissionActions, type SubmissionActions } from "./submission-actions.ts";
import { timelineActions, type TimelineActions } from "./timeline-actions.ts";

export interface SessionStoreState
  extends SessionData, HostActions, TimelineActions, SubmissionActions, DirectoryActions, LastActivityActions {}

export type SessionStore = StoreApi<SessionStoreState>;

export function createSessionStore(): SessionStore {
  const coalescer = createAgentLastActivityCoalescer();
  return createStore<SessionStoreState>()((set, get) => {
    const access = createSessionAccess({
      read: get,
      // Replaces the state whole: merging, the store copies its many actions one by one, a hundred times as slow.
      write: (change) => set((state) => replaceFields<SessionStoreState>(state, change(state)), true),
    });
    return {
      sessions: new Map(),
      agentLastActivity: new Map(),
      ...hostActions(access, coalescer),
      ...timelineActions(access),
      ...submissionActions(access),
      ...directoryActions(access),
      ...lastActivityActions(access, coalescer),
    };
  });
}

/** What the app holds of all its hosts. Screens read it through `useSessionStore`. */
export const sessionStore = createSessionStore();
