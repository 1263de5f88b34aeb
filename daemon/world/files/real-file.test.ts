import { execFileSync } from "node:child_process";
import { mkdir, mkdtemp, rm, symlink, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { readProjectScripts } from "../workspaces/project-config.ts";
import { readFile } from "./read-file.ts";
import { readRealFile } from "./real-file.ts";

test("what a project has in place of a file keeps nobody waiting", async () => {
  const cwd = await mkdtemp(join(tmpdir(), "ruvak-"));
  onTestFinished(() => rm(cwd, { recursive: true }));
  await mkdir(join(cwd, ".git"));
  execFileSync("mkfifo", [join(cwd, ".git/pipe")]);
  for (const place of [".git/pipe", "/dev/zero", "/dev/tty"]) {
    await symlink(place, join(cwd, "ruvak.json"));
    // As many as node reads at once.
    const reads = Array.from({ length: 5 }, () => readProjectScripts(cwd));
    expect(await Promise.all(reads)).toEqual([[], [], [], [], []]);
    await rm(join(cwd, "ruvak.json"));
  }
  await writeFile(join(cwd, "ruvak.json"), '{ "scripts": { "a": { "command": "b" } } }');
  expect(await readProjectScripts(cwd)).toMatchObject([{ name: "a" }]);
});

test.runIf(process.platform === "linux")("a file is read up to a limit, whatever size it states", async () => {
  // It states that it is empty.
  expect((await readRealFile("/proc/version")).toString()).toContain("Linux");
  await expect(readRealFile("/proc/version", 5)).rejects.toThrow("too long");
  const { metadata, bytes } = await readFile({ cwd: "/proc", path: "version" }, 5);
  expect([metadata.size, bytes.length]).toEqual([6, 0]);
});
