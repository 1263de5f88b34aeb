/*
 * Starts a real daemon in a temporary home and stops it while start still waits, which takes the
 * path where stop kills the child.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { BuiltInDaemon } from "./built-in-daemon.ts";

test("a daemon that does not answer yet can be stopped all the same", async () => {
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  const daemon = new BuiltInDaemon({ port: 0, home }); // It takes any free port, and can't be reached at this one.
  const start = daemon.start().catch(() => "gave up");
  // start asks for the status first, so the process appears only a moment later.
  await vi.waitFor(() => expect(daemon.isOwned).toBe(true));
  await daemon.stop();
  expect([daemon.isOwned, await start]).toEqual([false, "gave up"]);
  await rm(home, { recursive: true });
});
