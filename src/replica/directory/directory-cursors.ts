import type { DirectoryCheckpoint } from "../cache/stored-directory";

type ListName = keyof DirectoryCheckpoint;
type Cursor = NonNullable<DirectoryCheckpoint[ListName]>;

/**
 * Up to where each list of a host is known, so that the host need only tell what is new. A push moves a cursor only
 * while all that came before it is known too: once a refresh is through, and as long as the subscription is not cut.
 */
export class DirectoryCursors {
  readonly #save: (checkpoint: DirectoryCheckpoint) => void;
  readonly #gapless = new Set<ListName>();
  #held: DirectoryCheckpoint = {};

  constructor(save: (checkpoint: DirectoryCheckpoint) => void) {
    this.#save = save;
  }

  /** Replaced, never changed. */
  get checkpoint(): DirectoryCheckpoint {
    return this.#held;
  }

  /** Takes the cursors that belong to the device's copy, for lists that no host has told yet. */
  adopt(checkpoint: DirectoryCheckpoint | undefined): void {
    this.#held = { ...checkpoint, ...this.#held };
  }

  /** What is pushed from now on may come after something that was missed. */
  interrupt(list: ListName): void {
    this.#gapless.delete(list);
  }

  /** The list is complete up to the cursor; older hosts give none. */
  complete(list: ListName, cursor: Cursor | undefined): void {
    this.#gapless.add(list);
    if (cursor) this.#move(list, cursor);
  }

  /** To be called when the pushed change has been taken in. */
  follow(list: ListName, { generation, seq }: { generation?: string | undefined; seq?: number | undefined }): void {
    if (generation && seq !== undefined && this.#gapless.has(list)) this.#move(list, { generation, afterSeq: seq });
  }

  #move(list: ListName, cursor: Cursor): void {
    const held = this.#held[list];
    if (held?.generation === cursor.generation && held.afterSeq >= cursor.afterSeq) return;
    this.#held = { ...this.#held, [list]: cursor };
    this.#save(this.#held);
  }
}
