/*
 * Feeds whole reports to `readReport`, one per row, and checks only the fields that the row names.
 */
import { expect, test } from "vitest";
import { readReport } from "./program-report.ts";

const encode = (words: string) => Buffer.from(words).toString("base64");
/**
 * Far over the limit of 200 characters: one line has 8, so 25 of them are kept, and the last line
 * break is trimmed before the ellipsis.
 */
const longCommand = "cat <<X\n".repeat(5000);

test.each([
  ["state=working:app=claude-code", { isWorking: true }],
  ["state=idle", { isWorking: false }],
  [
    `msg=${encode("approve Bash: \x1b[31mnpm\u202e test\x07")}:app=x:kind=permission:state=blocked`,
    { call: { reason: "needs_input", text: "Asks for your permission: approve Bash: [31mnpm test" } },
  ],
  [`msg=${encode(longCommand)}:state=blocked`, { call: { text: `Waits for you: ${"cat <<X ".repeat(25).trim()}…` } }],
  ["state=blocked:kind=constructor:msg=%%%", { call: { text: "Waits for you." } }],
  ["state=done", { call: { reason: "finished", text: "Finished working." } }],
  ["state=working:id=task-1", undefined],
  ["estate=working", undefined],
])("a program's report is read: %s", (report, expected) => {
  // The wrapper is there because `toMatchObject` wants objects, and some rows expect `undefined`.
  expect({ read: readReport(report) }).toMatchObject({ read: expected });
});
