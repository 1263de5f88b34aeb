/*
 * Looks up Claude's command in a folder that gains the older program first and the newer one after
 * it.
 */
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { findBuiltinCommand } from "./builtin-programs.ts";

test("Claude is found under its translator's older name too, and under today's where both are there or none", async () => {
  const folder = await mkdtemp(join(tmpdir(), "programs-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  // This PATH replaces the machine's own, so that what is installed there can't change the result.
  const find = () => findBuiltinCommand("claude", { PATH: folder });
  // An empty file will do, as it is never run, but it must be executable to count as installed.
  const install = (name: string) => writeFile(join(folder, name), "", { mode: 0o755 });
  expect(find()).toEqual(["claude-agent-acp"]);
  await install("claude-code-acp");
  expect(find()).toEqual(["claude-code-acp"]);
  await install("claude-agent-acp");
  expect(find()).toEqual(["claude-agent-acp"]);
});
