import { dequal } from "dequal";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { createFewAtOnce } from "../../../src/base/few-at-once.ts";
import { Listeners } from "../../../src/base/listeners.ts";
import { createSerialQueue } from "../../../src/base/serial-queue.ts";
import { fetchPauseMs, QuietFetch } from "./quiet-fetch.ts";
import { findRefusal, readCheckout, type CheckoutSummary } from "./read-checkout.ts";
import { watchCheckout } from "./watch-checkout.ts";

/** What is known of the folders that git has checked out. */
export class Checkouts {
  /** Tells in which folder something is different from what was known of it. */
  readonly changes = new Listeners<string>();
  readonly #known = new Map<string, CheckoutSummary | undefined>();
  readonly #refusals = new Map<string, string | undefined>();
  readonly #readers = new Map<string, () => Promise<CheckoutSummary | undefined>>();
  /**
   * Hundreds of folders may be refreshed at once. Starting that many programs at once would hold up requests for a
   * single one.
   */
  readonly #inTurn = createFewAtOnce(4);
  readonly #quietFetch = new QuietFetch();
  readonly #visited = new Set<string>();
  readonly #watches = new Map<string, { listeners: Listeners; stop: () => void }>();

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
    this.#watches.get(cwd)?.listeners.call();
    await this.#inTurn(() => this.read(cwd)).catch((error: unknown) =>
      console.warn(`[Checkouts] ${toErrorMessage(error)}`),
    );
  }

  /** Calls whenever a file may be different, and keeps the summary up to date. Gives back what ends it. */
  watch(cwd: string, listener: () => void): () => void {
    const watch = this.#watches.get(cwd) ?? {
      listeners: new Listeners(),
      stop: watchCheckout(cwd, () => this.refresh(cwd)),
    };
    this.#watches.set(cwd, watch);
    const remove = watch.listeners.add(listener);
    return () => {
      remove();
      if (watch.listeners.size > 0 || this.#watches.get(cwd) !== watch) return;
      watch.stop();
      this.#watches.delete(cwd);
    };
  }

  async #look(cwd: string): Promise<CheckoutSummary | undefined> {
    const checkout = await readCheckout(cwd);
    this.#refusals.set(cwd, checkout ? undefined : await findRefusal(cwd));
    const before = this.#known.get(cwd);
    this.#known.set(cwd, checkout);
    if (!dequal(before, checkout)) this.changes.call(cwd);
    return checkout;
  }
}

/** Gives a function that runs the step, never twice at once. Who calls before a run has begun gets that run's result. */
function shareRuns<Result>(step: () => Promise<Result>): () => Promise<Result> {
  const oneAfterAnother = createSerialQueue();
  let next: Promise<Result> | undefined;
  return () =>
    (next ??= oneAfterAnother(() => {
      next = undefined;
      return step();
    }));
}
