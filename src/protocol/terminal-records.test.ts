/*
 * Puts each received activity through the parse and then through the status bucket, so one table
 * shows both results.
 */
import { expect, test } from "vitest";
import { deriveTerminalActivityStatusBucket, TerminalActivitySchema } from "./terminal-records.ts";

// A reason outranks the state: "working" with "finished" shows "attention", not "running".
test.each([
  [{ state: "idle" }, { state: "idle" }, null],
  [{ state: "later", attentionReason: "later" }, { state: "idle", attentionReason: null }, null],
  [{}, { state: "idle" }, null],
  [{ state: "attention" }, { state: "attention" }, "needs_input"],
  [{ state: "working", attentionReason: "finished" }, { state: "working", attentionReason: "finished" }, "attention"],
  [{ state: "working", attentionReason: null }, { state: "working", attentionReason: null }, "running"],
])("activity %j reads as %j and shows %s", (received, read, bucket) => {
  const activity = TerminalActivitySchema.parse({ ...received, changedAt: 1 });
  // Strict, to tell a missing `attentionReason` from one that was read as null.
  expect(activity).toStrictEqual({ ...read, changedAt: 1 });
  expect(deriveTerminalActivityStatusBucket(activity)).toBe(bucket);
});
