/*
 * Checks which calls outlive their program while nobody looks at the terminal.
 */
import { expect, test } from "vitest";
import { readReport } from "./program-report.ts";
import { TerminalAttention } from "./terminal-attention.ts";

test("what has finished calls until somebody looks, and a question only while its program is there", () => {
  const attention = new TerminalAttention(
    () => false,
    () => {},
  );
  const hear = (...reports: string[]) => {
    for (const report of reports) attention.hear(readReport(report));
    // Each round ends with the program gone, which takes its question along.
    attention.hear(undefined);
    return attention.activity?.attentionReason;
  };
  expect(hear("state=blocked:kind=question")).toBeUndefined();
  // `clear` and the program's end both follow on `done`, yet the finished call stays until `look`.
  expect(hear("state=working", "state=done", "state=clear")).toBe("finished");
  attention.look();
  expect(attention.activity).toBeNull();
});
