import { SPEECH_RATE } from "./speech.ts";

/** In bytes. */
const second = SPEECH_RATE * 2;
const longestPause = 0.7 * second;
const longestUtterance = 30 * second;
/** Loudness is measured over this much, in samples. */
const moment = SPEECH_RATE / 50;
/** As the root of the mean square. Microphones even out how loud people are. */
const quietestVoice = 200;

/** Cuts a stream of sound at the speaker's pauses. */
export class Utterances {
  /** How much of what comes before the first word is kept, in bytes. */
  readonly #leadIn: number;
  #sound: Uint8Array[] = [];
  #size = 0;
  #pause = 0;
  #isSpeaking = false;

  /** Words may be lost that are spoken too softly, unless the lead-in, in seconds, holds them. */
  constructor(leadIn: number) {
    this.#leadIn = leadIn * second;
  }

  get isSpeaking(): boolean {
    return this.#isSpeaking;
  }

  /** Gives back what was said, once a pause shows that it is over. */
  take(pcm: Uint8Array): Uint8Array | undefined {
    this.#sound.push(pcm);
    this.#size += pcm.length;
    if (hasVoice(pcm)) {
      this.#isSpeaking = true;
      this.#pause = 0;
    } else this.#pause += pcm.length;
    if (this.#isSpeaking) {
      return this.#pause >= longestPause || this.#size >= longestUtterance ? this.end() : undefined;
    }
    while (this.#size - (this.#sound[0]?.length ?? 0) > this.#leadIn) this.#size -= this.#sound.shift()!.length;
  }

  /** Gives back all that there is. */
  end(): Uint8Array {
    const sound = Buffer.concat(this.#sound);
    this.#sound = [];
    this.#size = 0;
    this.#pause = 0;
    this.#isSpeaking = false;
    return sound;
  }
}

function hasVoice(pcm: Uint8Array): boolean {
  const samples = new DataView(pcm.buffer, pcm.byteOffset, pcm.length);
  for (let start = 0; start + 1 < pcm.length; start += moment * 2) {
    const end = Math.min(pcm.length - 1, start + moment * 2);
    let power = 0;
    for (let at = start; at < end; at += 2) power += samples.getInt16(at, true) ** 2;
    if (power > quietestVoice ** 2 * moment) return true;
  }
  return false;
}
