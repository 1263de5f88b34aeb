import { Port } from "@/base/port";
import type { VoiceAudioEngine } from "../voice/audio-engine";
import type { VoiceRuntime } from "../voice/voice-runtime";

/**
 * What stands above the hosts and has a part in their sessions. As long as nothing is connected to a port, its part does
 * not happen.
 */
export const hostPorts = {
  voice: new Port<VoiceRuntime>(),
  audioEngine: new Port<Pick<VoiceAudioEngine, "play" | "stop">>(),
  /** Shows the person an error that a host tells by itself. */
  showError: new Port<(message: string) => void>(),
  /** An agent's timeline is up to date: what stood in for it can go. */
  timelineCaughtUp: new Port<(serverId: string, agentId: string) => void>(),
};
