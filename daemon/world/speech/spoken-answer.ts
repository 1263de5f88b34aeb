import { createDeferred } from "../../../src/base/deferred.ts";
import type { Speech } from "./speech.ts";

/** One sentence is being heard, and the next one is ready. */
const ahead = 2;

export interface SpokenSentence {
  audio: Buffer;
  place: number;
  isLast: boolean;
}

/** Says a text sentence by sentence, no faster than it is heard. */
export class SpokenAnswer {
  #isOver = false;
  #played = 0;
  #progress = createDeferred();

  /** Sentences are made side by side, and each is sent when it is ready. Resolves when all are sent, or it was stopped. */
  async speak(markdown: string, speech: Speech, send: (sentence: SpokenSentence) => void): Promise<void> {
    const sentences = toSentences(markdown);
    const say = async (sentence: string, place: number) => {
      while (!this.#isOver && place >= this.#played + ahead) await this.#progress.promise;
      if (this.#isOver) return;
      const audio = await speech.fromText(sentence);
      if (!this.#isOver) send({ audio, place, isLast: place === sentences.length - 1 });
    };
    try {
      await Promise.all(sentences.map(say));
    } finally {
      this.stop();
    }
  }

  played(): void {
    this.#played += 1;
    this.#wake();
  }

  stop(): void {
    this.#isOver = true;
    this.#wake();
  }

  #wake(): void {
    const { resolve } = this.#progress;
    this.#progress = createDeferred();
    resolve();
  }
}

/** Code and punctuation are not read out. */
function toSentences(markdown: string): string[] {
  const text = markdown.replace(/```.*?(```|$)/gs, "\n").replace(/\[([^[\]]*)\]\([^)[]*\)/g, "$1");
  return text
    .replace(/[*_`#>|~]/g, "")
    .split(/(?<=[.!?:])\s+|\n+/)
    .map((sentence) => sentence.trim())
    .filter((sentence) => /[\p{L}\p{N}]/u.test(sentence));
}
