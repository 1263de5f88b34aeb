/*
 * Checks how the cache shares, holds and gives up values, with room for two. The released list
 * records when a value's retention ends, in order, which shows evictions that the size alone would
 * not.
 */
import { expect, test, vi } from "vitest";
import { createAssistantImageAcquisitionCache } from "./acquisition-cache";

function createCache() {
  const released: string[] = [];
  const onRetain = (value: string) => () => void released.push(value);
  return { cache: createAssistantImageAcquisitionCache({ capacity: 2, onRetain }), released };
}

test("a value is made once for all who want it, and those that nobody holds make room", async () => {
  const { cache, released } = createCache();
  const locate = vi.fn<() => Promise<string>>(async () => "a");
  const held = cache.acquireRetained("a", locate);
  await Promise.all([held.promise, cache.acquire("a", locate), cache.acquire("b", async () => "b")]);
  expect(locate).toHaveBeenCalledOnce();
  await cache.acquire("c", async () => "c");
  expect([cache.peek("a"), cache.peek("b"), released]).toEqual(["a", undefined, ["b"]]);
  const others = ["c", "d"].map((key) => cache.acquireRetained(key, async () => key));
  // Now "a", "c" and "d" are all held, so none can make room and the cache stays above its
  // capacity.
  expect(cache.size()).toBe(3);
  held.release();
  // The second call changes nothing; the first left "a" without a holder, and it went at once.
  held.release();
  expect(cache.size()).toBe(2);
  expect(released).toEqual(["b", "a"]);
  // Two entries fit, so they stay even though nobody holds them.
  others.forEach(({ release }) => release());
  expect(cache.size()).toBe(2);
});

test("a value that comes after its place was given away is released, and a failure is forgotten", async () => {
  const { cache, released } = createCache();
  const late = Promise.withResolvers<string>();
  const acquired = cache.acquire("late", async () => late.promise);
  // When "c" comes, "late" is the oldest entry and nobody holds it, so it loses its place while
  // still pending.
  await Promise.all(["b", "c"].map(async (key) => cache.acquire(key, async () => key)));
  late.resolve("late");
  await expect(acquired).resolves.toBe("late");
  expect(released).toEqual(["late"]);

  await expect(cache.acquire("d", async () => Promise.reject(new Error("no")))).rejects.toThrow("no");
  await expect(cache.acquire("d", async () => "d")).resolves.toBe("d");
});

test.each([0, 1.5, Number.NaN])("a capacity of %s is refused", (capacity) => {
  expect(() => createAssistantImageAcquisitionCache({ capacity })).toThrow("must be a positive integer");
});
