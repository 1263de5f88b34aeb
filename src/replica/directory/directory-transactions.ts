/** A refresh under way, and what the host pushes meanwhile: that is newer than what the refresh finds. */
export interface DirectoryTransaction<Delta> {
  readonly deltas: readonly Delta[];
}

/** Knows the latest refresh of a list. */
export class DirectoryTransactions<Delta> {
  #current: { deltas: Delta[] } | undefined;

  /** Takes the place of an unfinished one, and takes over what that one holds. */
  begin(): DirectoryTransaction<Delta> {
    this.#current = { deltas: [...(this.#current?.deltas ?? [])] };
    return this.#current;
  }

  isCurrent(transaction: DirectoryTransaction<Delta>): boolean {
    return transaction === this.#current;
  }

  /** False when no refresh is under way that could take it. */
  record(delta: Delta): boolean {
    this.#current?.deltas.push(delta);
    return this.#current !== undefined;
  }

  /** Ends what is under way, and gives back what it holds. */
  end(): readonly Delta[] {
    const deltas = this.#current?.deltas ?? [];
    this.#current = undefined;
    return deltas;
  }
}
