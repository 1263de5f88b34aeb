/** How many waves of the filter count to each side. More of them cut off more sharply, and cost more. */
const WAVES = 8;

/**
 * Gives a stream of samples another rate. What the new rate cannot hold is filtered out first, or it would come back as
 * a hum. The position is counted in whole numbers, so that hours of sound do not drift.
 */
export class Resampler {
  readonly from: number;
  readonly #to: number;
  /** Of the filter, to each side, in samples of the old rate. */
  readonly #reach: number;
  readonly #filters = new Map<number, Float32Array>();
  /** The last samples, which the next ones still need. */
  #rest: Float32Array;
  /** Where the next new sample lies: at `#at` in `#rest` and `#fraction / to` of a sample behind that. */
  #at: number;
  #fraction = 0;

  constructor(from: number, to: number) {
    this.from = from;
    this.#to = to;
    this.#reach = Math.ceil(WAVES * Math.max(1, from / to));
    this.#rest = new Float32Array(this.#reach);
    this.#at = this.#reach;
  }

  push(samples: Float32Array): Float32Array {
    if (this.from === this.#to) return samples;
    const sound = new Float32Array(this.#rest.length + samples.length);
    sound.set(this.#rest);
    sound.set(samples, this.#rest.length);
    const result: number[] = [];
    for (; this.#at + this.#reach < sound.length; this.#advance()) {
      const filter = this.#filterAt(this.#fraction);
      const start = this.#at - this.#reach + 1;
      let sum = 0;
      for (let index = 0; index < filter.length; index += 1) sum += filter[index]! * sound[start + index]!;
      result.push(sum);
    }
    const done = Math.min(sound.length, this.#at - this.#reach + 1);
    this.#rest = sound.slice(done);
    this.#at -= done;
    return Float32Array.from(result);
  }

  #advance(): void {
    const next = this.#fraction + this.from;
    this.#at += Math.floor(next / this.#to);
    this.#fraction = next % this.#to;
  }

  /** The positions between two samples repeat, so there are only a few filters. */
  #filterAt(fraction: number): Float32Array {
    const known = this.#filters.get(fraction);
    if (known) return known;
    const width = Math.min(1, this.#to / this.from);
    const weights = Float32Array.from({ length: this.#reach * 2 }, (_, index) => {
      const distance = index - this.#reach + 1 - fraction / this.#to;
      const wave = Math.PI * distance * width;
      const window = 0.5 + 0.5 * Math.cos((Math.PI * distance) / this.#reach);
      return (wave === 0 ? 1 : Math.sin(wave) / wave) * window;
    });
    const sum = weights.reduce((total, weight) => total + weight, 0);
    const filter = weights.map((weight) => weight / sum);
    this.#filters.set(fraction, filter);
    return filter;
  }
}
