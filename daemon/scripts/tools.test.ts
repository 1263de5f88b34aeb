/*
 * Checks that an error thrown while a command's output is being recorded comes back as a rejection
 * of run.
 */
import { tmpdir } from "node:os";
import { expect, test } from "vitest";
import { Work } from "../world/agents/work.ts";
import { run } from "./tools.ts";

function recordOnFullDisk(item: { type: string; detail?: object }): void {
  // Items without output pass, so the call can start and fails only at its first output.
  if (item.detail && "output" in item.detail) throw new Error("ENOSPC: no space left on device, write");
}

test("what a command says when the disk is full fails the work, and not the daemon", async () => {
  const place = { cwd: tmpdir(), signal: new AbortController().signal, wait: async () => {} };
  await expect(run(new Work({ ...place, record: recordOnFullDisk }), "echo Hello")).rejects.toThrow("ENOSPC");
});
