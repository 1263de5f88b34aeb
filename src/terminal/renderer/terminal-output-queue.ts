/** In characters. When more than this waits, everything is drawn anew, which is less. */
const MOST_WAITING = 1_000_000;
/** So much is taken in at one go. A key that is pressed meanwhile waits for it. */
const PIECE_LENGTH = 16_000;

interface Config {
  /** Gives the emulator a piece. It calls back when it is ready for the next. */
  write: (text: string, onTaken: () => void) => void;
  /** More has come than can be taken in. Nothing more is, until everything is drawn anew. */
  onFellBehind: () => void;
}

/**
 * Output on its way to an emulator, in its order. A program can write far more than anyone can draw, and what waits here
 * delays all that comes after it, such as the end of a program that was just interrupted.
 */
export class TerminalOutputQueue {
  readonly #config: Config;
  #waiting = "";
  #isWriting = false;
  #hasFallenBehind = false;
  /** What draws everything anew, as far as it still waits. */
  #fresh: { length: number; onShown: () => void } | null = null;

  constructor(config: Config) {
    this.#config = config;
  }

  /** In characters. */
  get length(): number {
    return this.#waiting.length;
  }

  /** What the emulator holds now is not yet a whole picture. */
  get isDrawingAnew(): boolean {
    return this.#fresh !== null;
  }

  add(text: string): void {
    if (this.#hasFallenBehind) return;
    this.#waiting += text;
    if (this.#waiting.length - (this.#fresh?.length ?? 0) <= MOST_WAITING) return this.#next();
    this.clear();
    this.#hasFallenBehind = true;
    this.#config.onFellBehind();
  }

  /** Takes the place of all that still waits. The text has to begin with a reset. */
  drawAnew(text: string, onShown = () => {}): void {
    this.#hasFallenBehind = false;
    this.#waiting = text;
    this.#fresh = { length: text.length, onShown };
    this.#next();
  }

  clear(): void {
    this.#waiting = "";
    this.#fresh = null;
  }

  #next(): void {
    if (this.#isWriting || this.#waiting === "") return;
    const piece = this.#waiting.slice(0, PIECE_LENGTH);
    this.#waiting = this.#waiting.slice(PIECE_LENGTH);
    const onShown = this.#countFresh(piece.length);
    this.#isWriting = true;
    this.#config.write(piece, () => {
      this.#isWriting = false;
      onShown?.();
      this.#next();
    });
  }

  /** Gives what to call after this piece, when it is the last of the new picture. */
  #countFresh(length: number): (() => void) | undefined {
    const fresh = this.#fresh;
    if (!fresh) return undefined;
    fresh.length -= length;
    if (fresh.length > 0) return undefined;
    this.#fresh = null;
    return fresh.onShown;
  }
}
