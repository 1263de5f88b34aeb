import { execFileSync } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { createServer, type AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { fetchRequest, hadAll, placeRequest } from "./choose-request.ts";

const found = { project: "a/a", number: 7, state: "merged", headRefName: "a", version: "" } as const;

test("a remote that git can't read is not asked again with each look at a request", async () => {
  const cwd = await mkdtemp(join(tmpdir(), "ruvak-"));
  const asked = vi.fn<() => void>();
  const remote = createServer((socket) => {
    asked();
    socket.destroy();
  }).listen(0, "127.0.0.1");
  await once(remote, "listening");
  onTestFinished(async () => {
    remote.close();
    await rm(cwd, { recursive: true });
  });
  const git = (...args: string[]) => execFileSync("git", args, { cwd, encoding: "utf8" }).trim();
  git("init", "--quiet");
  git("-c", "user.name=A", "-c", "user.email=a@example.org", "commit", "--quiet", "--allow-empty", "--message", "a");
  git("remote", "add", "origin", `git://127.0.0.1:${(remote.address() as AddressInfo).port}/a`);
  git("update-ref", placeRequest(7), "HEAD");

  const commit = git("rev-parse", "HEAD");
  const look = () =>
    Promise.all([
      hadAll(cwd, commit, { ...found, headCommit: "1".repeat(40) }, "refs/pull/7/head").catch(() => {}),
      fetchRequest(cwd, { ...found, headCommit: "2".repeat(40) }, "refs/pull/7/head"),
    ]);
  for (let time = 0; time < 3; time += 1) await look();
  expect(asked).toHaveBeenCalledTimes(2);
});
