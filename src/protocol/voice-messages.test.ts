/*
 * Checks which activity timestamps parse, and to which instant.
 */
import { expect, test } from "vitest";
import { ActivityLogPayloadSchema } from "./voice-messages.ts";

// Null has to fail before the coercion, because `new Date(null)` would give 1970.
test.each([
  ["2026-01-01T00:00:00.000Z", "2026-01-01T00:00:00.000Z"],
  [0, "1970-01-01T00:00:00.000Z"],
  ["yesterday", undefined],
  [null, undefined],
])("an activity at %s reads as %s", (timestamp, expected) => {
  const result = ActivityLogPayloadSchema.safeParse({ id: "a", timestamp, type: "system", content: "" });
  expect(result.data?.timestamp.toISOString()).toBe(expected);
});
