import { createAttemptCancelledError } from "@/base/attempt-guard";
import { createSerialQueue } from "@/base/serial-queue";
import { measureLevel, SpeechEncoder } from "./speech-encoder";

/** What one recording is for. */
export interface MicrophoneUser {
  /** Some more sound: one channel, 16 bits little-endian, 16,000 samples a second. */
  onSound: (pcm: Uint8Array) => void;
  /** How loud it is, from 0 to 1, some sixteen times a second. */
  onLevel: (level: number) => void;
  /** The recording has ended without `stop`: someone else needs the microphone, or it is gone. */
  onInterruption: () => void;
}

/** A recording as the platform makes it. */
export interface Recording {
  /** Closes the microphone at once, and resolves when all sound up to then has been handed over. */
  stop: () => Promise<void>;
}

export type OpenRecording = (listener: {
  /** Of one channel, from -1 to 1. */
  onSamples: (samples: Float32Array, rate: number) => void;
  /** The microphone was taken away or unplugged. */
  onEnd: () => void;
}) => Promise<Recording>;

interface Use {
  user: MicrophoneUser;
  started: Promise<void>;
  recording?: Recording;
}

/**
 * The device's microphone. It has one user at a time, and a new one interrupts the last. It is open from `start` to
 * `stop` and not a moment longer, whatever is still under way.
 */
export class Microphone {
  readonly #openRecording: OpenRecording;
  readonly #inTurn = createSerialQueue();
  #use: Use | null = null;

  constructor(openRecording: OpenRecording) {
    this.#openRecording = openRecording;
  }

  /** Resolves when it records. Fails when that is not allowed or possible, and when `stop` came first. */
  start(user: MicrophoneUser): Promise<void> {
    if (this.#use?.user === user) return this.#use.started;
    const before = this.#use;
    const use: Use = { user, started: this.#inTurn(() => this.#begin(use, before)) };
    this.#use = use;
    return use.started;
  }

  /** Resolves when the user has got all of the sound. A recording that was about to begin does not. */
  async stop(user: MicrophoneUser): Promise<void> {
    const use = this.#use;
    if (use?.user !== user) return;
    this.#use = null;
    const { recording } = use;
    if (recording) await this.#inTurn(() => recording.stop());
  }

  async #begin(use: Use, before: Use | null): Promise<void> {
    if (before?.recording) {
      await before.recording.stop().finally(() => before.user.onInterruption());
    }
    if (this.#use !== use) throw createAttemptCancelledError();
    const encoder = new SpeechEncoder();
    let recording: Recording;
    try {
      recording = await this.#openRecording({
        onSamples: (samples, rate) => {
          // Dropped until the recording is open for good: before that, the person can't see that it records.
          if (!use.recording) return;
          use.user.onSound(encoder.encode(samples, rate));
          use.user.onLevel(measureLevel(samples));
        },
        onEnd: () => void this.#end(use),
      });
    } catch (error) {
      if (this.#use === use) this.#use = null;
      throw error;
    }
    if (this.#use !== use) {
      await recording.stop();
      throw createAttemptCancelledError();
    }
    use.recording = recording;
  }

  async #end(use: Use): Promise<void> {
    if (this.#use !== use) return;
    await this.stop(use.user).catch(() => {});
    use.user.onInterruption();
  }
}
