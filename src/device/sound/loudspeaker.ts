import type { AudioPlaybackSource } from "./sound-file";

/** The device's loudspeaker. */
export interface Loudspeaker {
  /**
   * Resolves when the sound is over or `stop` has ended it, or so shortly before its end that another one can follow
   * without a gap. Fails when it cannot be played.
   */
  play: (sound: AudioPlaybackSource) => Promise<void>;
  /** Ends everything that sounds. */
  stop: () => void;
  /** Gives the loudspeaker back. It opens again for the next sound. */
  close: () => Promise<void>;
}
