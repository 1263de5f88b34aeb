/*
 * Builds the actions through which a host's session enters the store, is updated and leaves it.
 * Changes to a single session go through `update`, while adding or removing one goes through
 * `write`, since that replaces the map of sessions itself. The callbacks return only the parts
 * that change, and an empty object where there is nothing to do. Agents' last activity lies
 * outside the sessions and partly in the coalescer, so removing a host has to clear both.
 */
import type { DaemonClient } from "../client/daemon-client.ts";
import type { ServerInfoStatusPayload } from "../protocol/server-info.ts";
import type { AgentLastActivityCoalescer } from "./last-activity-coalescer.ts";
import { mapSetter, valueSetter } from "./map-setter.ts";
import { withEntry, withoutKeys } from "./preserve-identity.ts";
import type { SessionAccess } from "./session-access.ts";
import { createInitialSessionState, type ServerInfo, type SessionState } from "./session-state.ts";

type GivenServerInfo = Pick<ServerInfoStatusPayload, "serverId" | "desktopManaged" | "features"> & {
  hostname?: string | null;
  version?: string | null;
  capabilities?: ServerInfo["capabilities"] | null;
};

const toText = (value: string | null | undefined) => value?.trim() || null;
/**
 * Compares by content and takes undefined and null as equal. The order of keys counts: {a, b} and
 * {b, a} differ, which costs no more than an update.
 */
const isSameJson = (one: unknown, other: unknown) => JSON.stringify(one ?? null) === JSON.stringify(other ?? null);

/**
 * Texts are compared in the form in which they are stored, so " mac " equals a known "mac", and a
 * blank version equals none. A host without any info yet always counts as changed.
 */
export function isSessionServerInfoUnchanged(known: ServerInfo | null, next: GivenServerInfo): boolean {
  return (
    known !== null &&
    known.serverId === next.serverId &&
    toText(known.hostname) === toText(next.hostname) &&
    toText(known.version) === toText(next.version) &&
    known.desktopManaged === next.desktopManaged &&
    isSameJson(known.capabilities, next.capabilities) &&
    isSameJson(known.features, next.features)
  );
}

export type HostActions = ReturnType<typeof hostActions>;

/** A host comes, changes its client, says who it is, and goes. */
export function hostActions(access: SessionAccess, lastActivity: AgentLastActivityCoalescer) {
  const { read, write, update } = access;
  return {
    /** Keeps a session that is there. */
    initializeSession: (serverId: string, client: DaemonClient | null, clientGeneration = 0): void =>
      write(({ sessions }) => {
        // The client given here is then ignored. A session that exists gets a new one through
        // `updateSessionClient`.
        if (sessions.has(serverId)) return {};
        return {
          sessions: withEntry(sessions, serverId, createInitialSessionState(serverId, client, clientGeneration)),
        };
      }),

    clearSession: (serverId: string): void => {
      // What is gathered of other hosts' agents must not be lost with this one's.
      lastActivity.flushNow();
      write((data) => {
        const removed = data.sessions.get(serverId);
        if (!removed) return {};
        // An agent may be in either map or in both, so the ids are gathered from the two of them
        // before the session goes.
        const agentIds = [...removed.agents.keys(), ...removed.agentDetails.keys()];
        for (const agentId of agentIds) lastActivity.deletePending(agentId);
        return {
          sessions: withEntry(data.sessions, serverId, undefined),
          agentLastActivity: withoutKeys(data.agentLastActivity, agentIds),
        };
      });
    },

    // Client and generation are replaced together: a call without a generation sets it back to 0.
    updateSessionClient: (serverId: string, client: DaemonClient | null, clientGeneration = 0): void =>
      update(serverId, () => ({ client, clientGeneration })),

    updateSessionServerInfo: (serverId: string, info: GivenServerInfo): void =>
      update(serverId, ({ serverInfo }) => {
        if (isSessionServerInfoUnchanged(serverInfo, info)) return {};
        const { desktopManaged, capabilities, features } = info;
        // The info is replaced as a whole, so features that the host no longer names are gone. A
        // `desktopManaged` of false is kept, whereas null capabilities leave no key behind.
        return {
          serverInfo: {
            serverId: info.serverId,
            hostname: toText(info.hostname),
            version: toText(info.version),
            ...(desktopManaged !== undefined && { desktopManaged }),
            ...(capabilities && { capabilities }),
            ...(features && { features }),
          },
        };
      }),

    getSession: (serverId: string): SessionState | undefined => read().sessions.get(serverId),

    setViewedTimelineSync: valueSetter(access, "viewedTimelineSync"),
    setIsPlayingAudio: valueSetter(access, "isPlayingAudio"),
    setFocusedAgentId: valueSetter(access, "focusedAgentId"),
    setFocusedTerminalId: valueSetter(access, "focusedTerminalId"),
    setPendingPermissions: mapSetter(access, "pendingPermissions"),
    setFileExplorer: mapSetter(access, "fileExplorer"),
    setQueuedMessages: mapSetter(access, "queuedMessages"),
  };
}
