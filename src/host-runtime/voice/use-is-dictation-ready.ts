import { useSessionStore } from "@/session/use-session-store";
import type { AgentDirectoryStatus } from "../connection/host-runtime-snapshot";
import { getVoiceReadinessState } from "./voice-readiness";

const loaded: ReadonlySet<AgentDirectoryStatus> = new Set(["ready", "revalidating", "error_after_ready"]);

interface Host {
  serverId: string;
  isConnected: boolean;
  agentDirectoryStatus: AgentDirectoryStatus;
}

/** A host that says nothing of dictation is taken to be ready as soon as its agents have been there once. */
export function useIsDictationReady({ serverId, isConnected, agentDirectoryStatus }: Host): boolean {
  const isEnabled = useSessionStore(
    ({ sessions }) =>
      getVoiceReadinessState({ serverInfo: sessions.get(serverId)?.serverInfo, mode: "dictation" })?.enabled,
  );
  return isConnected && (isEnabled ?? loaded.has(agentDirectoryStatus));
}
