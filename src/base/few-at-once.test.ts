/*
 * Settles steps by hand to see when createFewAtOnce lets the next one begin.
 */
import { expect, test } from "vitest";
import { createFewAtOnce } from "./few-at-once.ts";

test("runs no more steps at once than it may, and the next one after each, failed ones too", async () => {
  const run = createFewAtOnce(2);
  const steps = Array.from({ length: 4 }, () => Promise.withResolvers<void>());
  const begun: number[] = [];
  const outcomes = steps.map(({ promise }, index) =>
    run(() => {
      begun.push(index);
      return promise;
    }),
  );
  await Promise.resolve();
  expect(begun).toEqual([0, 1]);
  steps[1]!.reject(new Error("no"));
  await expect(outcomes[1]).rejects.toThrow("no");
  // The rejected step handed its place to step 2, while step 0 still holds the other.
  expect(begun).toEqual([0, 1, 2]);
  // Step 1 is already rejected, so resolving it changes nothing.
  steps.forEach(({ resolve }) => resolve());
  await Promise.allSettled(outcomes);
  expect(begun).toEqual([0, 1, 2, 3]);
});
