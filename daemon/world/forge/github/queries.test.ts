/*
 * Holds the query texts to GitHub's schema and to a price, with those that depend on the server's
 * age written for both ages.
 */
import { expect, test } from "vitest";
import { countPoints } from "../../../../tests/forges/count-points.ts";
import { findFaults } from "../../../../tests/forges/github-schema.ts";
import * as queries from "./queries.ts";

const ages = [{ isOld: false }, { isOld: true }];
const all = [
  ...ages.flatMap((age) => [
    queries.writeBranchQuery(2, age),
    queries.writeStatusQuery(2, age),
    queries.writeMergeQuery(age),
  ]),
  queries.conversationQuery,
  queries.searchQuery,
  queries.numberQuery,
  queries.enableAutoMerge,
  queries.disableAutoMerge,
];

test("GitHub's own schema knows everything that it is asked for", () => {
  expect(all.flatMap(findFaults)).toEqual([]);
});

test("all branches of a repository together cost as much as one", () => {
  const [age] = ages;
  // Fifty is as many branches as `GitHub` puts into one query. A list nested inside each request
  // would make the price grow with them.
  expect([1, 50].map((branches) => countPoints(queries.writeBranchQuery(branches, age!)))).toEqual([1, 1]);
  expect([queries.writeStatusQuery(10, age!), queries.conversationQuery, queries.searchQuery].map(countPoints)).toEqual(
    [1, 1, 1],
  );
});
