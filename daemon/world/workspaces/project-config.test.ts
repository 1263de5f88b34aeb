import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { readServicePorts, readWorktreeCommands } from "./project-config.ts";

test("a mistake in the ports of a project takes no setup away, and no service gets another port for it", async () => {
  const root = await mkdtemp(join(tmpdir(), "project-"));
  onTestFinished(() => rm(root, { recursive: true }));
  const worktree = { setup: "npm ci", servicePorts: { range: "0-80" } };
  await writeFile(join(root, "ruvak.json"), JSON.stringify({ worktree }));
  expect(await readWorktreeCommands(root, "setup")).toEqual(["npm ci"]);
  await expect(readServicePorts(root)).rejects.toThrow("range from 1-65535");
});
