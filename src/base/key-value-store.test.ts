/*
 * Runs the two validated reads against an in-memory store and looks at what comes back, whether a
 * bad entry stays, and how a failing store differs from a failing entry.
 */
import { expect, test } from "vitest";
import { z } from "zod";
import { createMemoryStore } from "../../tests/fakes/memory-store.ts";
import { readValidatedJson, readValidatedString } from "./key-value-store.ts";

// Forgives anything, so that only the JSON itself can fail.
const forgiving = z.array(z.number()).catch([]);

// The last two rows fail at different steps: "1" is JSON but no number, while "[1" already breaks
// in JSON.parse, before the forgiving schema could turn it into [].
test.each([
  { text: "[1]", schema: z.array(z.number()), value: [1], stays: true },
  { text: '["1"]', schema: z.array(z.number()), value: null, stays: false },
  { text: "[1", schema: forgiving, value: null, stays: false },
])("reads $text as $value", async ({ text, schema, value, stays }) => {
  const store = createMemoryStore({ key: text });
  expect(await readValidatedJson(store, "key", schema)).toEqual(value);
  expect(store.entries.has("key")).toBe(stays);
});

test("an entry that fails reads as absent even where it cannot be removed; a failed read is an error", async () => {
  const store = createMemoryStore({ key: "short" });
  const unremovable = { ...store, removeItem: () => Promise.reject(new Error("full")) };
  // "short" has 5 characters, so min(9) fails; the rejected removal that follows must not replace
  // the null.
  expect(await readValidatedString(unremovable, "key", z.string().min(9))).toBeNull();
  const unreadable = { ...store, getItem: () => Promise.reject(new Error("locked")) };
  await expect(readValidatedString(unreadable, "key", z.string())).rejects.toThrow("locked");
});
