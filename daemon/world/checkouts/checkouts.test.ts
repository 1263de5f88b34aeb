import { execFileSync } from "node:child_process";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { Checkouts } from "./checkouts.ts";

test("what was found in a folder that is still in use is known after a restart, before git is asked", async () => {
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  onTestFinished(() => rm(home, { recursive: true }));
  const [used, left] = [join(home, "used"), join(home, "left")];
  const before = new Checkouts(home);
  for (const folder of [used, left]) {
    execFileSync("git", ["init", "--quiet", "--initial-branch", "main", folder]);
    await before.read(folder);
  }
  await before.close();

  const next = new Checkouts(home);
  await next.recall([used]);
  expect(next.get(used)).toEqual(before.get(used));
  expect(next.get(used)).toMatchObject({ branch: "main", isDirty: false });
  expect(next.get(left)).toBeUndefined();
});
