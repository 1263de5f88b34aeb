/*
 * Lets diagnoseProgram run into its time limit with a script that starts a long sleep and waits
 * for it, and expects the report to name the signal.
 */
import { access, mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { diagnoseProgram } from "./diagnose-program.ts";

test("a program that never says its version is ended, with what it has started", async () => {
  const folder = await mkdtemp(join(tmpdir(), "ruvak-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  const path = join(folder, "agent");
  // The one that it starts keeps its output open.
  await writeFile(path, `#!/bin/sh\nsleep 1000 &\ntouch "$0.started"\nwait\n`, { mode: 0o755 });
  // Has to come before the diagnosis, which sets its timer at once.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const diagnosis = diagnoseProgram({ command: [path], env: {} });
  // The script makes this file after starting its sleep, so both are running when the clock jumps.
  await expect.poll(() => access(`${path}.started`)).toBeUndefined();
  vi.advanceTimersByTime(10_000);
  expect(await diagnosis).toContain("It was ended by SIGTERM.");
});
