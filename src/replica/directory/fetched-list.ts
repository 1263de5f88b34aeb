import type { ObservedSubscription, SubscriptionSnapshot } from "@/client/subscriptions/observed-subscription";
import type { DirectorySyncResult, PageInfo } from "@/protocol/directory-pages";
import type { DirectoryCheckpoint } from "../cache/stored-directory";

export type ListSubscription = ObservedSubscription<SubscriptionSnapshot>;

export function endSubscription(subscription: ListSubscription | undefined): void {
  subscription?.release().catch(() => {}); // The connection may be gone, and all with it.
}

/**
 * Changes come by the previous subscription until the next one has answered. Were it ended at once, an earlier change that
 * was already pushed would be put on top of a list that knows a later one.
 */
export function replaceSubscription(previous: ListSubscription | undefined, next: ListSubscription): ListSubscription {
  const end = () => endSubscription(previous);
  next.ready.then(end, end);
  return next;
}

/** As many entries as a host gives at once. */
export const PAGE_LIMIT = 200;

interface Page {
  pageInfo: PageInfo;
  sync?: DirectorySyncResult | undefined;
}

/** Reads a list to its end. `check` is called after each answer, and throws when the list is no longer wanted. */
export async function fetchPages<Answer extends Page>(
  first: Promise<Answer>,
  fetchNext: (page: { limit: number; cursor: string }) => Promise<Answer>,
  check: () => void,
): Promise<Answer[]> {
  const pages: Answer[] = [];
  for (let answer: Promise<Answer> | undefined = first; answer;) {
    const page: Answer = await answer;
    check();
    pages.push(page);
    const { hasMore, nextCursor: cursor } = page.pageInfo;
    answer = hasMore && cursor ? fetchNext({ limit: PAGE_LIMIT, cursor }) : undefined;
  }
  return pages;
}

export interface ListSync {
  /** The host told the whole list, and not only what has changed. */
  isWhole: boolean;
  removedIds: string[];
  cursor: DirectoryCheckpoint["agents"];
}

/** What the answers of one list say besides its entries. Older hosts always tell everything. */
export function readSync(answers: readonly Pick<Page, "sync">[]): ListSync {
  const syncs = answers.flatMap(({ sync }) => sync ?? []);
  const [first] = syncs;
  return {
    isWhole: first?.mode !== "changes",
    removedIds: syncs.flatMap(({ removals }) => removals.map(({ id }) => id)),
    // What changes while the later pages are read is pushed.
    cursor: first && { generation: first.generation, afterSeq: first.headSeq },
  };
}
