import type { SessionStoreState } from "@/session/session-store";
import type { SessionState } from "@/session/session-state";

/** What the sidebar reads of one host's session. */
export type SidebarWorkspaceSession = Pick<SessionState, "serverId" | "workspaces" | "workspaceAgentActivity">;

type Sessions = Pick<SessionStoreState, "sessions">;

export function selectSidebarWorkspaceSessions(
  { sessions }: Sessions,
  serverIds: readonly string[],
): SidebarWorkspaceSession[] {
  return serverIds.flatMap((serverId) => sessions.get(serverId) ?? []);
}

export function areSidebarWorkspaceSessionsEqual(
  before: readonly SidebarWorkspaceSession[],
  after: readonly SidebarWorkspaceSession[],
): boolean {
  return (
    before.length === after.length &&
    before.every((session, index) => {
      const other = after[index];
      return (
        session === other ||
        (session.serverId === other?.serverId &&
          session.workspaces === other.workspaces &&
          session.workspaceAgentActivity === other.workspaceAgentActivity)
      );
    })
  );
}

/**
 * A selector for what follows from the workspaces of these hosts. It works that out again only when they have changed:
 * selectors run with every word that an agent streams.
 */
export function createHostWorkspacesSelector<Answer>(
  serverIds: readonly string[],
  derive: (sessions: readonly SidebarWorkspaceSession[]) => Answer,
): (state: Sessions) => Answer {
  let known: { sessions: readonly SidebarWorkspaceSession[]; answer: Answer } | undefined;
  return (state) => {
    const sessions = selectSidebarWorkspaceSessions(state, serverIds);
    if (!known || !areSidebarWorkspaceSessionsEqual(known.sessions, sessions))
      known = { sessions, answer: derive(sessions) };
    return known.answer;
  };
}
