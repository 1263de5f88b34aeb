import { LRUCache } from "../../src/base/lru-cache.ts";
import { newId } from "../../src/base/random.ts";
import type { DirectorySyncResult, PageInfo } from "../../src/protocol/directory-pages.ts";

interface Listing {
  ids: readonly string[];
  sync?: DirectorySyncResult;
}

/**
 * Lists that clients read page by page. The order is settled with the first page: what moves in the list meanwhile
 * is neither missed nor seen twice, and changes after it are not taken as known.
 */
export class Listings {
  readonly #listings = new LRUCache<string, Listing>(100);

  page(
    { limit = Infinity, cursor }: { limit?: number; cursor?: string } = {},
    list: () => Listing,
  ): Listing & { pageInfo: PageInfo } {
    const [id = newId(), offset = 0] = cursor ? readCursor(cursor) : [];
    const listing = cursor ? this.#listings.get(id) : list();
    if (!listing) throw new Error("This list is too old to go on with. Ask for its first page again.");
    const end = offset + limit;
    const hasMore = end < listing.ids.length;
    if (hasMore) this.#listings.set(id, listing);
    return {
      ids: listing.ids.slice(offset, end),
      sync: listing.sync,
      pageInfo: { nextCursor: hasMore ? `${id}/${end}` : null, prevCursor: null, hasMore },
    };
  }
}

function readCursor(cursor: string): [string, number] {
  const [id = "", offset] = cursor.split("/");
  return [id, Number(offset)];
}
