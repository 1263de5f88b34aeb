import { useCallback } from "react";
import { useDaemonConfig } from "@/host-runtime/daemon-config/use-daemon-config";
import type { AgentProfile } from "@/protocol/agent-profiles";
import type { ServerFeatures } from "@/protocol/server-info";
import { useSessionStore } from "@/session/use-session-store";

/** Gives the next list; the very same one where nothing is to change. */
export type AgentProfilesChange = (profiles: readonly AgentProfile[]) => readonly AgentProfile[];

export interface AgentProfilesAccess {
  /** In the order in which they are shown. Null until the host has sent them. */
  profiles: readonly AgentProfile[] | null;
  isSupported: boolean;
  /**
   * Changes of one host's list run one after another, each on what the one before it left. Fails if the list is not
   * there or the change can't be sent.
   */
  changeProfiles: (change: AgentProfilesChange) => Promise<void>;
}

const none: readonly AgentProfile[] = [];

export function supportsAgentProfiles(features: ServerFeatures | undefined): boolean {
  return features?.agentProfiles === true && features.agentConfigApply === true;
}

/** The presets that a host keeps for all who use it. */
export function useAgentProfiles(serverId: string | null): AgentProfilesAccess {
  const { config, changeConfig } = useDaemonConfig(serverId);
  const isSupported = useSessionStore(({ sessions }) =>
    supportsAgentProfiles(sessions.get(serverId ?? "")?.serverInfo?.features),
  );
  const changeProfiles = useCallback(
    async (change: AgentProfilesChange) => {
      await changeConfig(({ agentProfiles = none }) => {
        const next = change(agentProfiles);
        return next === agentProfiles ? null : { agentProfiles: [...next] };
      });
    },
    [changeConfig],
  );
  return { profiles: config && (config.agentProfiles ?? none), isSupported, changeProfiles };
}
