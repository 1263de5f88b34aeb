/*
 * Plays several tabs within one test by opening the same name more than once, or by holding the
 * lock of that name. Each statement is an array of SQL and its values, and a call takes one batch
 * of them. The real database does the work, except where a single open is made to fail or stall.
 */
import * as sqlite from "expo-sqlite";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createDeferred } from "@/base/deferred";
import { openDatabase } from "./open-database.web";

beforeEach(() => vi.stubGlobal("isSecureContext", true));
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test("two tabs work on one file, each batch whole", async () => {
  const [owner, other] = [openDatabase("shared"), openDatabase("shared")];
  await owner(["CREATE TABLE numbers (n INTEGER PRIMARY KEY)"]);
  const add = "INSERT INTO numbers VALUES (?)";
  // The second 2 breaks the primary key and undoes the whole batch: neither 1 nor the first 2 is
  // among the rows read below.
  await expect(other([add, 1], [add, 2], [add, 2])).rejects.toThrow("UNIQUE");
  await Promise.all([other([add, 3], [add, 4]), owner([add, 5], [add, 6])]);
  const numbers = [3, 4, 5, 6].map((n) => ({ n }));
  expect(await other(["SELECT n FROM numbers"])).toEqual(numbers);
  expect(await owner(["SELECT n FROM numbers"])).toEqual(numbers);
});

test("a tab that fails to open the file leaves it to the others, and can try again", async () => {
  // Only the first open fails; later ones reach the real function.
  vi.spyOn(sqlite, "openDatabaseAsync").mockRejectedValueOnce(new Error("No space left"));
  const [first, second] = [openDatabase("full"), openDatabase("full")];
  await expect(first(["SELECT 1 AS n"])).rejects.toThrow("No space left");
  expect(await second(["SELECT 2 AS n"])).toEqual([{ n: 2 }]);
  expect(await first(["SELECT 3 AS n"])).toEqual([{ n: 3 }]);
});

test("nobody waits long for a frozen tab, and the next takes over when it is gone", async () => {
  // Promises and locks go on as usual, only timeouts stand still.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const frozenTab = createDeferred();
  // A lock is held until its promise settles, so this one stays taken until `frozenTab` is
  // resolved.
  void navigator.locks.request("frozen", () => frozenTab.promise);
  const database = openDatabase("frozen");
  const refused = [database(["SELECT 1 AS n"])];
  vi.advanceTimersByTime(3000);
  // The clock is not moved again before both refusals, so this call has to fail without three more
  // seconds of its own.
  refused.push(database(["SELECT 2 AS n"]));
  for (const call of refused) await expect(call).rejects.toThrow("does not answer");
  frozenTab.resolve();
  await vi.waitFor(async () => expect(await database(["SELECT 3 AS n"])).toEqual([{ n: 3 }]));
});

test("nor for files that do not open", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const opening = createDeferred();
  // Taken before the spy goes in, so that the stalled open ends in the real function.
  const { openDatabaseAsync } = sqlite;
  vi.spyOn(sqlite, "openDatabaseAsync").mockImplementationOnce((name) =>
    opening.promise.then(() => openDatabaseAsync(name)),
  );
  const database = openDatabase("stuck");
  const refused = database(["SELECT 1 AS n"]);
  // Time may pass only once the file is being opened, or the test would not be about a stuck open.
  await vi.waitFor(() => expect(sqlite.openDatabaseAsync).toHaveBeenCalled());
  vi.advanceTimersByTime(10_000);
  await expect(refused).rejects.toThrow("does not answer");
  opening.resolve();
  await vi.waitFor(async () => expect(await database(["SELECT 2 AS n"])).toEqual([{ n: 2 }]));
});
