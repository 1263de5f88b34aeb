import type { GrowingText } from "./growing-text";
import {
  advanceTextReveal,
  completeTextReveal,
  isTextRevealSettled,
  nextTextRevealFrame,
  retargetTextReveal,
  type TextRevealState,
} from "./text-reveal";

/** Where the reader is, a text is uncovered so often, in milliseconds. More often costs more than it shows. */
const SMOOTH_STEP_MS = 50;
/** Beside that, and while the page is too busy for more, what has come shows at once. */
const COARSE_STEP_MS = 150;

interface Followed {
  state: TextRevealState;
  /** Where the text is read on; null for one that its component is given whole. */
  source: GrowingText | null;
  /** A text that isn't paced shows whole. */
  isPaced: boolean;
}

interface Options {
  onStep: (state: TextRevealState, isPaced: boolean) => void;
  /** Whether the reader's eyes are where the text is shown. */
  isReaderHere: () => boolean;
}

/** Uncovers one text step by step. A timer runs only while something is covered. */
export class TextRevealer {
  readonly #options: Options;
  #followed: Followed | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** Outlives a burst of steps: after a long enough pause the next chunk shows in one step. */
  #lastStepAt: number | null = null;

  constructor(options: Options) {
    this.#options = options;
  }

  /** To be told what is drawn, whenever that has changed. */
  follow(followed: Followed): void {
    // Of a text that is read here, more may have been uncovered since. One that shows whole goes on from what is drawn.
    const isAhead = followed.isPaced && followed.source && this.#followed?.source;
    const state = isAhead ? this.#followed!.state : followed.state;
    this.#followed = { ...followed, state };
    if (!followed.isPaced) this.stop();
    this.readOn();
  }

  /** To be called when the source has grown. */
  readOn(): void {
    const state = this.#read();
    if (!state || this.#timer !== undefined || isTextRevealSettled(state)) return;
    if (this.#followed!.isPaced) this.#wait(0);
    else this.#show(completeTextReveal(state));
  }

  stop(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#lastStepAt = null;
  }

  #read(): TextRevealState | undefined {
    const { state, source } = this.#followed ?? {};
    return state && source ? retargetTextReveal(state, source.read()) : state;
  }

  #wait(lateMs: number): void {
    const isSmooth = this.#options.isReaderHere() && lateMs < SMOOTH_STEP_MS;
    const step = isSmooth ? SMOOTH_STEP_MS : COARSE_STEP_MS;
    const now = performance.now();
    // On one beat with all other texts, so that the page has to be drawn but once for them.
    const dueAt = Math.max(now, Math.round((this.#lastStepAt ?? now) / step + 1) * step);
    this.#timer = setTimeout(() => this.#step(dueAt), dueAt - now);
  }

  #step(dueAt: number): void {
    this.#timer = undefined;
    const before = this.#read();
    if (!before) return;
    const now = performance.now();
    const next = nextTextRevealFrame(this.#lastStepAt, now);
    if (next) this.#lastStepAt = next.frameAtMs;
    const state = next ? advanceTextReveal(before, next.elapsedMs) : before;
    if (!isTextRevealSettled(state)) this.#wait(now - dueAt);
    this.#show(state);
  }

  #show(state: TextRevealState): void {
    this.#followed = { ...this.#followed!, state };
    this.#options.onStep(state, this.#followed.isPaced);
  }
}
