/*
 * Keeps a host's agents in step by subscribing to its updates and then fetching its list page by
 * page. While a refresh runs, pushed updates are held in a transaction and reach the replica
 * together with the pages; otherwise they go straight to it. The cursors keep the point that the
 * list has reached, which a host with directory sync is given at the next refresh.
 */
import { toErrorMessage } from "@/base/error-message";
import { hostSupportsFeature } from "@/protocol/server-info";
import type { AgentDirectoryDelta } from "./agent-directory-state";
import type { AgentDirectoryReplica } from "./agent-directory-replica";
import type { DirectoryCursors } from "./directory-cursors";
import { DirectoryRefreshSupersededError, type DirectoryLink } from "./directory-link";
import { DirectoryTransactions } from "./directory-transactions";
import {
  endSubscription,
  fetchPages,
  PAGE_LIMIT,
  readSync,
  replaceSubscription,
  type ListSubscription,
} from "./fetched-list";

/** How it stands with the host's list of agents. */
export interface AgentListStatus {
  markAgentLoading(): void;
  markAgentReady(): void;
  markAgentError(message: string): void;
}

interface AgentListOptions {
  replica: AgentDirectoryReplica;
  cursors: DirectoryCursors;
  status: AgentListStatus;
  restoreCached: () => Promise<void>;
}

/** Fetches a host's agents, and follows them from then on. */
export class AgentList {
  readonly #options: AgentListOptions;
  readonly #transactions = new DirectoryTransactions<AgentDirectoryDelta>();
  /**
   * Stays set after the transaction has ended, so a refresh that has just aborted its own can
   * still tell whether a newer one has begun.
   */
  #latestRefresh: object | undefined;
  #subscription: ListSubscription | undefined;

  constructor(options: AgentListOptions) {
    this.#options = options;
  }

  /** Resolves with whether the host told the whole list. */
  async refresh(link: DirectoryLink): Promise<boolean> {
    const { replica, cursors, status, restoreCached } = this.#options;
    const transaction = this.#transactions.begin();
    this.#latestRefresh = transaction;
    const check = () => {
      if (link.session && this.#transactions.isCurrent(transaction)) return;
      throw new DirectoryRefreshSupersededError("agent page no longer current");
    };
    status.markAgentLoading();
    try {
      await link.waitForSession(() => true);
      await restoreCached();
      // Fetching replaces the subscription, so a refresh overtaken during the waits above must
      // stop before it cuts off the newer one's.
      check();
      const pages = await this.#fetch(link, check);
      check();
      // From here to the return nothing is awaited, so no update can slip in between ending the
      // transaction and committing what it held.
      const deltas = this.#transactions.end();

      const entries = pages.flatMap((page) => page.entries);
      const { isWhole, removedIds, cursor } = readSync(pages);
      if (isWhole) replica.commitSnapshot(entries, deltas);
      else replica.commitChanges(entries, removedIds, deltas);
      // Comes after the replica has taken the records: if that throws, the cursor does not move
      // past agents that were not taken.
      cursors.complete("agents", cursor);
      for (const delta of deltas) cursors.follow("agents", delta);
      status.markAgentReady();
      return isWhole;
    } catch (error) {
      // An overtaken refresh must not do this, as it would end the newer one's transaction.
      if (this.#transactions.isCurrent(transaction)) this.abort();
      const isOvertaken = error instanceof DirectoryRefreshSupersededError || this.#latestRefresh !== transaction;
      // When the connection is gone, the error may only say that the subscription was given up for that.
      const message = link.isOpen ? toErrorMessage(error) : link.client.lastError;
      if (!isOvertaken && message) status.markAgentError(message);
      throw error;
    }
  }

  /** What an unfinished refresh held back counts all the same. */
  abort(): void {
    for (const delta of this.#transactions.end()) this.#options.replica.applyDelta(delta);
  }

  release(): void {
    endSubscription(this.#subscription);
    this.#subscription = undefined;
  }

  #fetch(link: DirectoryLink, check: () => void) {
    const { client, session } = link;
    const { cursors } = this.#options;
    const query = { scope: "active" as const, sort: [{ key: "updated_at" as const, direction: "desc" as const }] };
    // With support but no checkpoint yet, an empty object is sent; undefined is for a host without
    // the feature.
    const sync = hostSupportsFeature(session?.serverInfo, "directorySync")
      ? (cursors.checkpoint.agents ?? {})
      : undefined;

    cursors.interrupt("agents");
    const subscription = client.observeAgents({ ...query, page: { limit: PAGE_LIMIT }, sync });
    this.#subscription = replaceSubscription(this.#subscription, subscription);
    subscription.subscribe({
      snapshot: () => cursors.interrupt("agents"), // A second snapshot means that the line was cut in between.
      update: (message) => {
        if (message.type === "agent_update") this.#receive(message.payload);
      },
    });
    return fetchPages(subscription.ready, (page) => client.fetchAgents({ ...query, page }), check);
  }

  #receive(delta: AgentDirectoryDelta): void {
    // True when a running refresh holds the update; that refresh then hands it to the replica, and
    // after a completed fetch moves the cursor for it too.
    if (this.#transactions.record(delta)) return;
    this.#options.replica.applyDelta(delta);
    this.#options.cursors.follow("agents", delta);
  }
}
