import { createContext, use } from "react";
import type { PayloadOf } from "@/client/message-types";
import type { AudioPlaybackSource } from "./audio-playback-source";

/** How voice mode reaches one host. */
export interface VoiceSessionAdapter {
  serverId: string;
  setVoiceMode(enabled: boolean, agentId?: string): Promise<unknown>;
  sendVoiceAudioChunk(audio: string, format: string): Promise<void>;
  audioPlayed(id: string): Promise<void>;
  abortRequest(): Promise<void>;
  setAssistantAudioPlaying(isPlaying: boolean): void;
}

export type TurnEventType = "turn_started" | "turn_completed" | "turn_failed" | "turn_canceled";

/** What hosts tell the spoken conversation, of which there is one at a time in the whole app. */
export interface VoiceRuntime {
  /** Gives back what removes the host; that ends its conversation. */
  registerSession(adapter: VoiceSessionAdapter): () => void;
  updateSessionConnection(serverId: string, isConnected: boolean): void;
  handleAudioOutput(serverId: string, chunk: PayloadOf<"audio_output">): void;
  onTurnEvent(serverId: string, agentId: string, type: TurnEventType): void;
  onTranscriptionResult(serverId: string, text: string): void;
  onServerSpeechStateChanged(serverId: string, isSpeaking: boolean): void;
}

export interface VoiceAudioEngine {
  /** Settles when the source has been played, and fails when it cannot be. */
  play(source: AudioPlaybackSource): Promise<unknown>;
}

export const VoiceRuntimeContext = createContext<VoiceRuntime | null>(null);
export const VoiceAudioEngineContext = createContext<VoiceAudioEngine | null>(null);

export function useVoiceRuntimeOptional(): VoiceRuntime | null {
  return use(VoiceRuntimeContext);
}

export function useVoiceAudioEngineOptional(): VoiceAudioEngine | null {
  return use(VoiceAudioEngineContext);
}
