import { expect, test, vi } from "vitest";
import { readReport } from "./program-report.ts";
import { TerminalAttention } from "./terminal-attention.ts";

test("a program that rings and reports without end tells its person once", () => {
  const onCall = vi.fn();
  const attention = new TerminalAttention(() => false, onCall);
  for (let count = 0; count < 100; count += 1) attention.ring();
  for (let count = 0; count < 100; count += 1) {
    for (const state of ["working", "blocked", "done"]) attention.hear(readReport(`state=${state}`));
  }
  expect(onCall).toHaveBeenCalledOnce();
  expect(attention.activity).toEqual({ state: "attention", attentionReason: "finished" });
  attention.look();
  attention.hear(readReport("state=blocked"));
  expect(onCall).toHaveBeenCalledTimes(2);
});
