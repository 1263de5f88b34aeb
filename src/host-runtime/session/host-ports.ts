import { Port } from "@/base/port";
import type { VoiceAudioEngine } from "../voice/audio-engine";
import type { VoiceRuntime } from "../voice/voice-runtime";

/**
 * What stands above the hosts and has a part in their sessions. As long as nothing is connected to a port, its part does
 * not happen.
 */
export interface HostPorts {
  voice: Port<VoiceRuntime>;
  audioEngine: Port<Pick<VoiceAudioEngine, "play" | "stop">>;
  /** Shows the person an error that a host tells by itself. */
  showError: Port<(message: string) => void>;
  /** An agent's timeline is up to date: what stood in for it can go. */
  timelineCaughtUp: Port<(serverId: string, agentId: string) => void>;
}

export function createHostPorts(): HostPorts {
  return {
    voice: new Port(),
    audioEngine: new Port(),
    showError: new Port(),
    timelineCaughtUp: new Port(),
  };
}

/** Those of the app. */
export const hostPorts = createHostPorts();
