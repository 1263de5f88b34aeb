import { createStore } from "zustand/vanilla";
import { replaceFields } from "@/session/session-access";

/** What changes many times a second while the person speaks. Only meters follow it. */
export interface VoiceTelemetrySnapshot {
  /** From 0 to 1. */
  volume: number;
  /** The host hears the person speak. */
  isSpeaking: boolean;
  /** For how long, in milliseconds. */
  segmentDuration: number;
}

const silence: VoiceTelemetrySnapshot = { volume: 0, isSpeaking: false, segmentDuration: 0 };

const RISE = 0.35;
const FALL = 0.18;
/** Smaller changes are shown at most this often, in milliseconds. */
const PUBLISH_INTERVAL_MS = 120;
const VISIBLE_CHANGE = 0.02;
const DURATION_TICK_MS = 100;

export class MicrophoneMeter {
  readonly state = createStore<VoiceTelemetrySnapshot>()(() => silence);
  #publishedAt = 0;
  #clock: ReturnType<typeof setInterval> | undefined;

  /** Moves towards the level, so that the meter does not flicker. */
  takeLevel(level: number): void {
    const { volume } = this.state.getState();
    const next = Math.max(0, Math.min(1, volume + (level - volume) * (level >= volume ? RISE : FALL)));
    const now = Date.now();
    if (now - this.#publishedAt < PUBLISH_INTERVAL_MS && Math.abs(next - volume) < VISIBLE_CHANGE) return;
    this.#publishedAt = now;
    // Rounded to the nearest, a falling volume would stop short of silence.
    const round = level < volume ? Math.floor : Math.round;
    this.#change({ volume: round(next * 1000) / 1000 });
  }

  setSpeaking(isSpeaking: boolean): void {
    if (isSpeaking === this.state.getState().isSpeaking) return;
    clearInterval(this.#clock);
    this.#change({ isSpeaking, segmentDuration: 0 });
    if (!isSpeaking) return;
    const since = Date.now();
    this.#clock = setInterval(() => this.#change({ segmentDuration: Date.now() - since }), DURATION_TICK_MS);
  }

  reset(): void {
    clearInterval(this.#clock);
    this.#publishedAt = 0;
    this.#change(silence);
  }

  /** Calls no listener when nothing has changed. */
  #change(change: Partial<VoiceTelemetrySnapshot>): void {
    this.state.setState((state) => replaceFields(state, change));
  }
}
