const LENGTH = 50;

/** The last things that have happened to a daemon, which its diagnostics tell. */
export class DaemonLog {
  /** The first one shows whether reports hide what is secret: this word is none. */
  #lines: readonly string[] = [toLine("Started with token=an-example-of-a-secret")];

  add(text: string): void {
    this.#lines = [...this.#lines, toLine(text)].slice(-LENGTH);
  }

  get lines(): readonly string[] {
    return this.#lines;
  }
}

function toLine(text: string): string {
  return `${new Date().toISOString()} ${text}`;
}
