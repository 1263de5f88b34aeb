import type { Checkouts } from "../checkouts/checkouts.ts";
import type { Workspaces } from "./workspaces.ts";

/** Clients come back soon: after a moment without a line, or on another page. Beginning anew takes git a while. */
const lingerMs = 60_000;

/** Watches the folders of all workspaces, and of those that are added, while a client follows what git says of them. */
export class CheckoutWatch {
  readonly #workspaces: Workspaces;
  readonly #checkouts: Checkouts;
  #followers = 0;
  #watches: Map<string, () => void> | undefined;
  #stopFollowing: (() => void) | undefined;
  #lingering: NodeJS.Timeout | undefined;

  constructor(workspaces: Workspaces, checkouts: Checkouts) {
    this.#workspaces = workspaces;
    this.#checkouts = checkouts;
  }

  /** Gives back what ends it for this one. */
  follow(): () => void {
    clearTimeout(this.#lingering);
    this.#followers++;
    this.#begin();
    return () => {
      if (--this.#followers === 0) this.#lingering = setTimeout(() => this.close(), lingerMs).unref();
    };
  }

  close(): void {
    clearTimeout(this.#lingering);
    this.#stopFollowing?.();
    this.#watches?.forEach((stop) => stop());
    this.#watches = undefined;
  }

  #begin(): void {
    if (this.#watches) return;
    const watches = (this.#watches = new Map<string, () => void>());
    const watch = (id: string, folder: string) => watches.set(id, this.#checkouts.watch(folder));
    const { directory } = this.#workspaces;
    for (const { id, workspaceDirectory } of directory.entries) watch(id, workspaceDirectory);
    this.#stopFollowing = directory.subscribe(({ id, entry, previous }) => {
      if (entry && !previous) watch(id, entry.workspaceDirectory);
      if (entry) return;
      watches.get(id)?.();
      watches.delete(id);
    });
  }
}
