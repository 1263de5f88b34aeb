/*
 * Runs `LiveValue` on a fake clock to show that frequent changes are gathered into few readings.
 */
import { expect, test, vi } from "vitest";
import { Listeners } from "../../src/base/listeners.ts";
import { LiveValue } from "./live-value.ts";

test("large values wait for each other, and the latest always comes", async () => {
  vi.useFakeTimers();
  let written = 0;
  const changes = new Listeners();
  const told: number[] = [];
  const value = new LiveValue(
    async () => ({ written }),
    () => 1000,
  );
  await value.read();
  value.follow(
    (onChange) => changes.add(onChange),
    (news) => told.push(news.written),
  );
  for (written = 1; written < 25; written += 1) {
    changes.call();
    await vi.advanceTimersByTimeAsync(100);
  }
  // Readings fell at 1000 and 2000 ms and told 10 and 20. This change joins the one waiting for
  // 3000, which reads 100.
  written = 100;
  changes.call();
  await vi.advanceTimersByTimeAsync(2000);
  expect(told).toHaveLength(3);
  expect(told.at(-1)).toBe(100);
  vi.useRealTimers();
});
