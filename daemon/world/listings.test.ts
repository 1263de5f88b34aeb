/*
 * Pins down that `Listings` settles the order with the first page, however the source list changes
 * before the later ones.
 */
import { expect, test } from "vitest";
import { Listings } from "./listings.ts";

test("pages show a list as it was when the first was asked for", () => {
  const listings = new Listings();
  let ids = ["a", "b", "c", "d", "e"];
  const first = listings.page({ limit: 2 }, () => ({ ids }));
  ids = ["e", "a"]; // Much has moved meanwhile.
  const cursor = first.pageInfo.nextCursor!;
  const second = listings.page({ limit: 2, cursor }, () => ({ ids }));
  const third = listings.page({ limit: 2, cursor: second.pageInfo.nextCursor! }, () => ({ ids }));
  expect([first.ids, second.ids, third.ids]).toEqual([["a", "b"], ["c", "d"], ["e"]]);
  expect(third.pageInfo).toEqual({ nextCursor: null, prevCursor: null, hasMore: false });
  // No list was ever kept under the id "other", so its lookup finds nothing, just as for one
  // pushed out.
  expect(() => listings.page({ limit: 2, cursor: "other/2" }, () => ({ ids }))).toThrow("Ask for its first page again");
});
