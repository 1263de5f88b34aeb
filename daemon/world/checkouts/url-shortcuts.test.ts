import { execFileSync } from "node:child_process";
import { appendFile, mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { findRemoteUrl } from "./read-checkout.ts";

let cwd: string;
const git = (...args: string[]) => execFileSync("git", args, { cwd });
beforeAll(async () => {
  cwd = await mkdtemp(join(tmpdir(), "ruvak-"));
  git("init", "--quiet");
  await appendFile(
    join(cwd, ".git/config"),
    `[url "https://github.com/"]
	insteadOf = gh:
[url "https://mara:secret@gitlab.example.org/kitchen/"]
	insteadOf = gh:work/
[url "ssh://git@code.example.org/"]
	pushInsteadOf = gh:work/supper
[url "/srv/mirror/"]
	insteadOf = https://github.com/
`,
  );
});
afterAll(() => rm(cwd, { recursive: true }));

test.each([
  ["gh:mara/supper", "https://github.com/mara/supper"],
  ["gh:work/supper", "https://gitlab.example.org/kitchen/supper"],
  ["https://github.com/mara/supper", "https://github.com/mara/supper"],
])("a remote that is written with git's shortcuts is known by its whole address: %s", async (written, found) => {
  git("config", "remote.origin.url", written);
  expect(await findRemoteUrl(cwd)).toBe(found);
});
