const NAME = "AttemptCancelledError";

/** Of several attempts at one thing only the newest counts: it tells the others, after each wait, that they are over. */
export class AttemptGuard {
  #current: object | null = null;

  /** Begins an attempt, and gives the token by which it can be told. */
  next(): object {
    return (this.#current = {});
  }

  isCurrent(token: object): boolean {
    return this.#current === token;
  }

  /** Throws what `isAttemptCancelled` recognises, unless the attempt is still the newest. */
  assertCurrent(token: object): void {
    if (!this.isCurrent(token)) throw createAttemptCancelledError();
  }

  cancel(): void {
    this.#current = null;
  }
}

export function createAttemptCancelledError(): Error {
  return Object.assign(new Error("This was given up before it was done."), { name: NAME });
}

/** Such an error needs no message: the attempt was given up on purpose. */
export function isAttemptCancelled(error: unknown): boolean {
  return error instanceof Error && error.name === NAME;
}
