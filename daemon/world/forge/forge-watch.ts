import type { Checkouts } from "../checkouts/checkouts.ts";
import type { CheckoutSummary } from "../checkouts/read-checkout.ts";
import type { Presence } from "../presence.ts";
import { findHeadName } from "./choose-request.ts";
import { asIsNow, asKnown, type Forge } from "./forge.ts";

// All in milliseconds.

/** How often it is looked for answers that are too old. */
const round = 15_000;
const minute = 60_000;
/** An answer comes a moment after its round, and is not to count as new at the one that is due. */
const rounds = (time: number) => time - round / 2;
/** How old the answers may get. While somebody looks, what checks have come to shows at the next round. */
const lookedAt = { list: rounds(minute), changing: rounds(round) };
const others = { list: rounds(5 * minute), changing: rounds(3 * minute) };
/** For so long somebody can do nothing and still be looking: they may wait for checks. */
const longestRest = 10 * minute;
/** After a push a forge finds out only when asked whether the request can be merged, and that takes it a moment. */
const settling = [2000, 4000, 8000];

interface Neighbours {
  /** Those of all workspaces. */
  folders: () => Iterable<string>;
  checkouts: Pick<Checkouts, "get" | "changes">;
  forge: Forge;
  presence: Pick<Presence, "isAt">;
}

/**
 * Asks the forges of all workspaces what is new: never while no client is there, seldom while nobody looks, and at once
 * after a push. What an agent writes or commits is no reason.
 */
export class ForgeWatch {
  readonly #folders: Neighbours["folders"];
  readonly #checkouts: Neighbours["checkouts"];
  readonly #forge: Forge;
  readonly #presence: Neighbours["presence"];
  /** The clients that follow what is told, each time that they do. */
  readonly #followers = new Set<{ client: object }>();
  /** What each client showed last. */
  readonly #shown = new WeakMap<object, string>();
  #rounds: NodeJS.Timeout | undefined;
  /** What was checked out at the last look, and which commit of it the remote had. */
  readonly #seen = new Map<string, { subject: string; commit: string | null; pushed: string | null }>();

  constructor({ folders, checkouts, forge, presence }: Neighbours) {
    this.#presence = presence;
    this.#folders = folders;
    this.#checkouts = checkouts;
    this.#forge = forge;
    checkouts.changes.add((cwd) => this.#hear(cwd));
  }

  /** Gives back what ends it for this client. */
  follow(client: object): () => void {
    const follower = { client };
    this.#followers.add(follower);
    if (!this.#rounds) {
      this.#rounds = setInterval(() => this.#look(), round).unref();
      this.#look();
    }
    return () => {
      this.#followers.delete(follower);
      if (this.#followers.size === 0) this.close();
    };
  }

  close(): void {
    clearInterval(this.#rounds);
    this.#rounds = undefined;
  }

  /** To be called whenever a client turns to a folder. */
  visit(client: object, cwd: string): void {
    this.#shown.set(client, cwd);
  }

  #look(): void {
    for (const cwd of new Set(this.#folders())) {
      const checkout = this.#checkouts.get(cwd);
      if (checkout && !this.#seen.has(cwd)) this.#seen.set(cwd, describe(checkout));
      void this.#forge.read(cwd, this.#isLookedAt(cwd) ? lookedAt : others);
    }
  }

  #isLookedAt(cwd: string): boolean {
    return [...this.#followers].some(
      ({ client }) => this.#shown.get(client) === cwd && this.#presence.isAt(client, longestRest),
    );
  }

  #hear(cwd: string): void {
    const checkout = this.#checkouts.get(cwd);
    const before = this.#seen.get(cwd);
    if (!checkout) this.#seen.delete(cwd);
    if (!checkout || !this.#rounds) return;
    const now = describe(checkout);
    this.#seen.set(cwd, now);
    const isPush = before?.subject === now.subject && now.pushed !== null && now.pushed !== before.pushed;
    if (isPush) void this.#readAfterPush(cwd);
    // Another branch is asked about if nothing is known of it, and a request that is over may not have the new commit.
    else if (before?.subject !== now.subject || before.commit !== now.commit) void this.#forge.read(cwd, asKnown);
  }

  /** Asks now, and again until the forge has made up its mind. */
  async #readAfterPush(cwd: string): Promise<void> {
    const isUnsure = () => {
      const status = this.#forge.get(cwd)?.status;
      return status?.state === "open" && status.mergeable === "UNKNOWN";
    };
    await this.#forge.read(cwd, asKnown); // The old checks are to go at once, and the forge can take seconds.
    await this.#forge.read(cwd, asIsNow);
    for (const pause of settling) {
      if (!isUnsure() || !this.#isLookedAt(cwd)) return;
      await new Promise((resolve) => setTimeout(resolve, pause).unref());
      await this.#forge.read(cwd, { list: Infinity, changing: 0 });
    }
  }
}

function describe(checkout: CheckoutSummary) {
  const { remoteUrl, followed, commit, aheadOfOrigin } = checkout;
  const subject = JSON.stringify([remoteUrl, findHeadName(checkout), followed]);
  return { subject, commit, pushed: aheadOfOrigin === 0 ? commit : null };
}
