import { join } from "node:path";
import { dequal } from "dequal";
import { z } from "zod";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { createFewAtOnce } from "../../../src/base/few-at-once.ts";
import { Listeners } from "../../../src/base/listeners.ts";
import { shareRuns } from "../../../src/base/share-runs.ts";
import { JsonFile } from "../json-file.ts";
import { fetchPauseMs, QuietFetch } from "./quiet-fetch.ts";
import { CheckoutSummarySchema, findRefusal, isNewsFor, readCheckout, type CheckoutSummary } from "./read-checkout.ts";
import { WatchedCheckout } from "./watched-checkout.ts";

/** By folder. */
const KnownSchema = z.record(z.string(), CheckoutSummarySchema);
/** In milliseconds. Agents change much in a row. */
const writePause = 10_000;

/** Whoever has a folder watched. */
interface Holder {
  /** Only whoever shows its files wants to hear of each change. */
  tell: (() => void) | undefined;
}

/** What is known of the folders that git has checked out. */
export class Checkouts {
  /** Tells in which folder something is different from what was known of it. */
  readonly changes = new Listeners<string>();
  /** The commits under way for which the host finds the words, by folder. */
  readonly commits = new Map<string, Promise<void>>();
  readonly #known = new Map<string, CheckoutSummary | undefined>();
  readonly #file: JsonFile<typeof KnownSchema>;
  #writing: NodeJS.Timeout | undefined;
  readonly #refusals = new Map<string, string | undefined>();
  readonly #readers = new Map<string, () => Promise<CheckoutSummary | undefined>>();
  /**
   * Hundreds of folders may be refreshed at once. Starting that many programs at once would hold up requests for a
   * single one.
   */
  readonly #inTurn = createFewAtOnce(4);
  readonly #quietFetch = new QuietFetch();
  readonly #visited = new Set<string>();
  readonly #watches = new Map<string, { holders: Set<Holder>; checkout: WatchedCheckout }>();
  /** The one that a client has turned to last. */
  #lastVisited: string | undefined;

  constructor(home: string) {
    this.#file = new JsonFile(join(home, "checkouts.json"), KnownSchema);
  }

  /** Takes up what was found in these folders before the daemon's last end: looking at large ones anew takes a while. */
  async recall(folders: readonly string[]): Promise<void> {
    const known = new Map(Object.entries((await this.#file.readIfSound()) ?? {}));
    for (const folder of folders) if (known.has(folder)) this.#known.set(folder, known.get(folder));
  }

  /** As it was at the last look. Nothing outside a repository. */
  get(cwd: string): CheckoutSummary | undefined {
    return this.#known.get(cwd);
  }

  /** Why nothing is known of a repository that is there. */
  refusalOf(cwd: string): string | undefined {
    return this.#refusals.get(cwd);
  }

  /** Looks again. That takes several git processes, so all calls during a look share the next one. */
  read(cwd: string): Promise<CheckoutSummary | undefined> {
    const read = this.#readers.get(cwd) ?? shareRuns(() => this.#look(cwd));
    this.#readers.set(cwd, read);
    return read();
  }

  /**
   * To be called when a client shows a folder: what its remote has that is new shows soon after, and now and then for
   * as long as the folder is watched.
   */
  async visit(cwd: string): Promise<void> {
    this.#lastVisited = cwd;
    if (!(await this.read(cwd)) || this.#visited.has(cwd)) return;
    this.#visited.add(cwd);
    const learn = async () => {
      // The remote may be away, or ask for credentials.
      if (await this.#quietFetch.run(cwd).catch(() => false)) await this.refresh(cwd);
      setTimeout(() => (this.#watches.has(cwd) ? void learn() : this.#visited.delete(cwd)), fetchPauseMs).unref();
    };
    void learn();
  }

  /** To be called after an action in a folder, so that its effect shows before the watch notices. */
  async refresh(cwd: string): Promise<void> {
    for (const { tell } of this.#watches.get(cwd)?.holders ?? []) tell?.();
    await this.#inTurn(() => this.read(cwd)).catch((error: unknown) =>
      console.warn(`[Checkouts] ${toErrorMessage(error)}`),
    );
  }

  /**
   * Keeps the summary up to date, and calls whenever a file may be different. Folders with a listener, and the one that
   * was visited last, come first. Gives back what ends it.
   */
  watch(cwd: string, listener?: () => void): () => void {
    const holders = this.#watches.get(cwd)?.holders ?? new Set();
    const holder = { tell: listener };
    holders.add(holder);
    if (!this.#watches.has(cwd)) {
      const isShown = () => cwd === this.#lastVisited || [...holders].some(({ tell }) => tell);
      const isNews = (ref: string) => {
        const known = this.get(cwd);
        // Who looks at its files may compare them with any branch.
        return !known || isNewsFor(known, ref) || [...holders].some(({ tell }) => tell);
      };
      const changed = async () => {
        await this.refresh(cwd);
        return this.get(cwd) !== undefined;
      };
      const checkout = new WatchedCheckout(cwd, { changed, isShown, isNews });
      this.#watches.set(cwd, { holders, checkout });
    }
    return () => {
      if (!holders.delete(holder) || holders.size > 0) return;
      this.#watches.get(cwd)?.checkout.close();
      this.#watches.delete(cwd);
    };
  }

  /** Resolves when the disk has what is known. */
  async close(): Promise<void> {
    if (this.#writing) {
      clearTimeout(this.#writing);
      this.#write();
    }
    await this.#file.close();
  }

  async #look(cwd: string): Promise<CheckoutSummary | undefined> {
    const checkout = await readCheckout(cwd);
    const refusal = checkout ? undefined : await findRefusal(cwd);
    const isSame = dequal(this.#known.get(cwd), checkout) && this.#refusals.get(cwd) === refusal;
    this.#refusals.set(cwd, refusal);
    this.#known.set(cwd, checkout);
    if (isSame) return checkout;
    this.#writing ??= setTimeout(() => this.#write(), writePause).unref();
    this.changes.call(cwd);
    return checkout;
  }

  #write(): void {
    this.#writing = undefined;
    const known = [...this.#known].flatMap(([cwd, checkout]) => (checkout ? [[cwd, checkout] as const] : []));
    this.#file
      .write(Object.fromEntries(known))
      .catch((error: unknown) => console.warn(`[Checkouts] ${toErrorMessage(error)}`));
  }
}
