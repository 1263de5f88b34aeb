import type { ClientCore } from "../client-core.ts";

/** A spoken conversation with an agent. Audio travels as base64. */
export function voiceOperations({ requests }: ClientCore) {
  return {
    /** Fails with words for the user when the daemon refuses. */
    async setVoiceMode(enabled: boolean, agentId?: string) {
      const answer = await requests.sendCorrelatedSessionRequest({
        message: { type: "set_voice_mode", enabled, agentId: agentId || undefined },
        responseType: "set_voice_mode_response",
      });
      if (answer.accepted) return answer;
      const code = answer.reasonCode?.trim() ? ` (${answer.reasonCode})` : "";
      throw new Error(`${answer.error ?? "Failed to set voice mode"}${code}`);
    },
    async sendVoiceAudioChunk(audio: string, format: string, isLast = false): Promise<void> {
      requests.sendSessionMessage({ type: "voice_audio_chunk", audio, format, isLast });
    },
    /** The daemon waits for this after every chunk that it sent to be played. */
    async audioPlayed(id: string): Promise<void> {
      requests.sendSessionMessage({ type: "audio_played", id });
    },
    async abortRequest(): Promise<void> {
      requests.sendSessionMessage({ type: "abort_request" });
    },
  };
}
