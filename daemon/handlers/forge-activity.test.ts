import { execFileSync } from "node:child_process";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import type { SessionOutboundMessage } from "../../src/protocol/session-messages.ts";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

const local = prepareLocalDaemon({ demo: true });
const cwd = () => join(local.home, "demo/supper");
const git = (...args: string[]) => execFileSync("git", args, { cwd: cwd(), encoding: "utf8" });
const repository = { repoOwner: "mara", repoName: "supper" };

test("what the demo's people find fault with is there, on lines that the branch adds", async () => {
  const client = await local.connect();
  const { items: requests } = await client.searchForge({ cwd: cwd(), query: "", limit: 50, kinds: ["change_request"] });
  const places = new Set<string>();
  for (const { number: prNumber, headRefName } of requests as { number: number; headRefName: string }[]) {
    const { items } = await client.pullRequestTimeline({ cwd: cwd(), prNumber, ...repository });
    for (const item of items)
      if (item.kind === "comment" && item.location)
        places.add(`${headRefName}:${item.location.path}:${item.location.line}`);
  }
  expect(places.size).toBeGreaterThan(4);
  const missing = [...places].filter((place) => {
    const [branch = "", path = "", line = ""] = place.split(":");
    const changes = git("diff", "--unified=0", `origin/main...origin/${branch}`, "--", path).split("\n");
    return changes.filter((text) => /^\+(?!\+\+)/.test(text)).length < Number(line);
  });
  expect(missing).toEqual([]);
});

test("a pipeline moves on as it is looked at, and all clients hear when it is over", async () => {
  const client = await local.connect();
  git("switch", "--quiet", "forge/gitlab-pipeline");
  await client.checkoutRefresh(cwd());
  const { status } = await client.checkoutPrStatus(cwd());
  const { pipelineId } = status!.forgeSpecific as { pipelineId: number };
  const events = (await local.connect()).observeEvents(["checkout_status_update"]);
  const updates = vi.fn<(message: SessionOutboundMessage) => void>();
  events.subscribe({ snapshot() {}, update: updates });
  await events.ready;
  const look = async () => {
    const { details } = await client.checkoutForgeGetCheckDetails({ cwd: cwd(), checkRunId: pipelineId });
    return details!.pipeline!;
  };
  const seen: string[] = [];
  while (seen.at(-1) !== "success" && seen.length < 20) seen.push((await look()).status);
  expect(seen).toEqual(["running", "running", "success"]);
  const jobs = (await look()).stages.flatMap((stage) => stage.jobs.map((job) => job.status));
  expect(new Set(jobs)).toEqual(new Set(["success", "failed", "manual"]));
  const over = { prStatus: { status: { forgeSpecific: { pipelineStatus: "success" } } } };
  await expect.poll(() => updates.mock.lastCall?.[0]).toMatchObject({ payload: over });
  expect(await client.checkoutForgeGetCheckDetails({ cwd: cwd(), checkRunId: 1 })).toMatchObject({ success: false });
});
