/*
 * Checks `withHotEntry` against `withEntry` over 200 steps that set, change and remove entries,
 * enough to pass through both layered and merged maps.
 */
import { expect, test } from "vitest";
import { withHotEntry } from "./layered-map.ts";
import { withEntry } from "./preserve-identity.ts";

test("a map that changes often is the map that plain copies would give, and leaves earlier ones alone", () => {
  let hot: ReadonlyMap<string, number> = new Map([["5", 5]]);
  let plain = hot;
  const earlier: (typeof hot)[] = [];
  for (let step = 0; step < 200; step += 1) {
    // 7 and 40 share no factor, so 40 steps visit all 40 keys before one returns.
    const key = `${(step * 7) % 40}`;
    const value = step % 3 === 0 ? undefined : step;
    hot = withHotEntry(hot, key, value);
    plain = withEntry(plain, key, value);
    expect(withHotEntry(hot, key, value)).toBe(hot);
    expect([hot.get(key), hot.has(key), hot.size]).toEqual([value, value !== undefined, plain.size]);
    earlier.push(hot, plain);
  }
  // Compared only after the last step, so a later change that leaked into an earlier map would
  // show.
  for (let index = 0; index < earlier.length; index += 2) {
    expect(Object.fromEntries(earlier[index]!)).toEqual(Object.fromEntries(earlier[index + 1]!));
  }
});
