import { createSerialQueue } from "@/base/serial-queue";
import type { Loudspeaker } from "@/device/sound/loudspeaker";
import type { Microphone, MicrophoneUser } from "@/device/sound/microphone";
import type { AudioPlaybackSource } from "@/device/sound/sound-file";
import { toMicrophoneError } from "./to-microphone-error";

interface AudioEngineOptions extends MicrophoneUser {
  microphone: Pick<Microphone, "start" | "stop">;
  loudspeaker: Loudspeaker;
}

/** What the app hears and says, one sound after the other. */
export class VoiceAudioEngine {
  readonly #options: AudioEngineOptions;
  readonly #inTurn = createSerialQueue();
  /** Replaced when what waits is no longer wanted. */
  #queue = {};
  #isMuted = false;

  /** Opens nothing yet. */
  constructor(options: AudioEngineOptions) {
    this.#options = options;
  }

  /** Resolves when the microphone is open. */
  async startCapture(): Promise<void> {
    try {
      await this.#options.microphone.start(this.#options);
    } catch (error) {
      throw toMicrophoneError(error);
    }
  }

  /** Closes the microphone, also when it is only about to open. */
  stopCapture(): Promise<void> {
    return this.#options.microphone.stop(this.#options);
  }

  /** Resolves when the sound is over, was stopped or was dropped. Fails when it can't be played. */
  play(sound: AudioPlaybackSource): Promise<void> {
    const queue = this.#queue;
    return this.#inTurn(async () => {
      if (queue === this.#queue) await this.#options.loudspeaker.play(sound);
    });
  }

  /** Ends what is heard now. */
  stop(): void {
    this.#options.loudspeaker.stop();
  }

  /** Drops what waits to be heard. */
  clearQueue(): void {
    this.#queue = {};
  }

  isMuted(): boolean {
    return this.#isMuted;
  }

  /** Only remembers it: the code that sends the sound on has to check. Gives back what holds now. */
  toggleMute(): boolean {
    this.#isMuted = !this.#isMuted;
    return this.#isMuted;
  }

  async destroy(): Promise<void> {
    this.clearQueue();
    await Promise.all([this.stopCapture(), this.#options.loudspeaker.close()]);
  }
}
