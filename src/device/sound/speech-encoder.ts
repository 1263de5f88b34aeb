import { Resampler } from "./resampler";

/** What hosts understand. */
export const SPEECH_RATE = 16_000;

/** Turns what a microphone gives into the form in which it travels. */
export class SpeechEncoder {
  #resampler: Resampler | null = null;

  encode(samples: Float32Array, rate: number): Uint8Array {
    if (this.#resampler?.from !== rate) this.#resampler = new Resampler(rate, SPEECH_RATE);
    const speech = this.#resampler.push(samples);
    const pcm = new DataView(new ArrayBuffer(speech.length * 2));
    speech.forEach((sample, index) => {
      pcm.setInt16(index * 2, Math.round(Math.max(-1, Math.min(1, sample)) * 32_767), true);
    });
    return new Uint8Array(pcm.buffer);
  }
}

/** A quiet room, and a voice that is close, in decibels below the loudest that there is. */
const QUIET = -50;
const LOUD = -10;

/** How loud it sounds, from 0 to 1. Ears hear in decibels, so a whisper still moves the meter. */
export function measureLevel(samples: Float32Array): number {
  if (samples.length === 0) return 0;
  const power = samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length;
  return Math.max(0, Math.min(1, (10 * Math.log10(power) - QUIET) / (LOUD - QUIET)));
}
