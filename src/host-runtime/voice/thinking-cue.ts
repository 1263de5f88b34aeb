import type { AudioPlaybackSource } from "@/device/sound/sound-file";
import { createThinkingTone, THINKING_TONE_NATIVE_PCM_DURATION_MS } from "./thinking-tone";

const FIRST_TONE_DELAY_MS = 1500;
const GAP_MS = 350;

/** Lets a person hear, every few seconds, that the agent is still at work. */
export class ThinkingCue {
  readonly #play: (sound: AudioPlaybackSource) => Promise<void>;
  #tone: AudioPlaybackSource | null = null;
  /** Of the run of tones that is on. */
  #run: object | null = null;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(play: (sound: AudioPlaybackSource) => Promise<void>) {
    this.#play = play;
  }

  get isOn(): boolean {
    return this.#run !== null;
  }

  start(): void {
    if (this.#run) return;
    this.#run = {};
    this.#schedule(this.#run, FIRST_TONE_DELAY_MS);
  }

  /** A tone that sounds at the moment has to be stopped besides. */
  stop(): void {
    this.#run = null;
    clearTimeout(this.#timer);
  }

  #schedule(run: object, delay: number): void {
    this.#timer = setTimeout(async () => {
      this.#tone ??= createThinkingTone();
      try {
        await this.#play(this.#tone);
      } catch (error) {
        if (this.#run === run) console.warn("[VoiceRuntime] Cue playback failed:", error);
      }
      if (this.#run === run) this.#schedule(run, THINKING_TONE_NATIVE_PCM_DURATION_MS + GAP_MS);
    }, delay);
  }
}
