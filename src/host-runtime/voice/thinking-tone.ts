import type { AudioPlaybackSource } from "@/device/sound/sound-file";

export const THINKING_TONE_NATIVE_PCM_DURATION_MS = 2980;
const RATE = 16_000;

/** Two soft notes that rise and fade one after the other. */
const notes = [
  { frequency: 220, start: 0 },
  { frequency: 330, start: 0.9 },
];
const NOTE_SECONDS = 2;
const LOUDNESS = 1800;

/** A calm sound that says: the agent is at work. */
export function createThinkingTone(): AudioPlaybackSource {
  const length = (RATE * THINKING_TONE_NATIVE_PCM_DURATION_MS) / 1000;
  const pcm = new DataView(new ArrayBuffer(length * 2));
  for (let at = 0; at < length; at += 1) {
    const time = at / RATE;
    const wave = notes.reduce((sum, { frequency, start }) => {
      const place = (time - start) / NOTE_SECONDS;
      if (place <= 0 || place >= 1) return sum;
      return sum + Math.sin(Math.PI * place) ** 2 * Math.sin(2 * Math.PI * frequency * time);
    }, 0);
    pcm.setInt16(at * 2, Math.round(LOUDNESS * wave), true);
  }
  return { type: `audio/pcm;rate=${RATE};bits=16`, arrayBuffer: async () => pcm.buffer.slice(0) };
}
