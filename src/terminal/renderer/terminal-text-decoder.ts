/** Output as text. A character that two pieces share comes out whole, with the second. */
export class TerminalTextDecoder {
  #decoder = new TextDecoder();

  decodeNext(bytes: Uint8Array): string {
    return this.#decoder.decode(bytes, { stream: true });
  }

  /** For bytes that are a whole text by themselves. */
  decodeWhole(bytes: Uint8Array): string {
    this.end();
    return this.#decoder.decode(bytes);
  }

  /** Forgets the beginning of a character that will not come any more. */
  end(): void {
    this.#decoder = new TextDecoder();
  }
}
