import type { Speech } from "./speech.ts";
import { Utterances } from "./utterances.ts";

/** In seconds. So much sound is kept though no voice was noticed in it, for people who speak too softly. */
const leadIn = 60;

/** The text of one recording. It grows while the recording still goes on, at every pause. */
export class Transcript {
  readonly #speech: Speech;
  readonly #onText: (textSoFar: string) => void;
  readonly #utterances = new Utterances(leadIn);
  readonly #texts: Promise<string>[] = [];

  constructor(speech: Speech, onText: (textSoFar: string) => void) {
    this.#speech = speech;
    this.#onText = onText;
  }

  take(pcm: Uint8Array): void {
    const utterance = this.#utterances.take(pcm);
    if (!utterance) return;
    this.#hear(utterance);
    this.#join().then(this.#onText, () => {}); // A failure reaches those who await the whole text.
  }

  /** Fails when any part of it could not be understood. */
  finish(): Promise<string> {
    const isRest = this.#utterances.isSpeaking || this.#texts.length === 0;
    const rest = this.#utterances.end();
    if (isRest && rest.length > 0) this.#hear(rest);
    return this.#join();
  }

  #hear(utterance: Uint8Array): void {
    this.#texts.push(this.#speech.toText(utterance));
  }

  async #join(): Promise<string> {
    return (await Promise.all(this.#texts)).filter(Boolean).join(" ");
  }
}
