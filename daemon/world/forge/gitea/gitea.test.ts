import type * as gitea from "gitea-js";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { afterEach, beforeEach, expect, expectTypeOf, test, vi } from "vitest";
import { PlayedSite, type PlayedAnswer } from "../../../../tests/forges/played-site.ts";
import { writePlayedTea } from "../../../../tests/forges/played-tea.ts";
import type { ForgeConnection, ForgeSite } from "../forge-module.ts";
import { GiteaModule } from "./gitea-module.ts";
import type * as records from "./gitea-records.ts";

const own = "repos/mara/supper";
const [mara, ana, ben] = ["mara", "ana", "ben"].map((login) => ({ login, html_url: `https://gitea.example/${login}` }));
const [tip, mergedTip, laterTip] = ["a", "b", "c"].map((digit) => digit.repeat(40));
const supper = { id: 1, full_name: "mara/supper", default_branch: "main" };

const page = (kind: string, number: number) => `https://gitea.example/mara/supper/${kind}/${number}`;
const branch = (ref: string, sha = tip, repo: gitea.Repository | null = supper) =>
  ({ ref, label: ref, sha, repo_id: repo?.id ?? 0, repo }) as gitea.PRBranchInfo;
const describePull = (number: number, wishes: Partial<gitea.PullRequest> = {}): gitea.PullRequest => ({
  number,
  title: "Bread with it",
  html_url: page("pulls", number),
  state: "open",
  merged: false,
  draft: false,
  mergeable: true,
  base: branch("main"),
  head: branch("bread"),
  labels: [],
  created_at: `2026-01-0${number}T10:00:00Z`,
  updated_at: `2026-01-0${number}T12:00:00Z`,
  ...wishes,
});
const fork = { id: 2, full_name: "ben/supper" };
const closed = { state: "closed" as gitea.StateType, merged: true };
const pulls = [
  describePull(1, { ...closed, head: branch("soup", laterTip) }),
  // Its branch is deleted, which is told by another ref.
  describePull(2, { ...closed, head: { ...branch("salad", mergedTip), ref: "refs/pull/2/head" } }),
  describePull(3, { head: branch("bread", tip, fork) }),
  describePull(4, { head: branch("main", tip, null) }),
  describePull(5),
];
const statuses = [
  { context: "ci / unit", status: "warning", target_url: "/mara/supper/actions/runs/3/jobs/0" },
  { context: "ci / lint", status: "pending", target_url: "javascript:alert(1)" },
] as gitea.CommitStatus[];
const say = (id: number, user: gitea.User | undefined, minute: number) => ({
  id,
  user,
  html_url: `${page("pulls", 5)}#${id}`,
  created_at: `2026-01-05T10:0${minute}:00Z`,
});

/** What a site answers, by what it is asked. */
const answers: Record<string, unknown> = {
  [`GET ${own}`]: supper,
  ...Object.fromEntries(pulls.map((pull) => [`GET ${own}/pulls/${pull.number}`, pull])),
  [`GET ${own}/pulls?state=open`]: pulls.filter(({ state }) => state === "open"),
  [`GET ${own}/pulls?state=closed`]: pulls.filter(({ state }) => state !== "open"),
  [`GET ${own}/git/refs/pull/1/head`]: [{ ref: "refs/pull/1/head", object: { sha: mergedTip } }],
  [`GET ${own}/git/refs/pull/2/head`]: [{ ref: "refs/pull/2/head", object: { sha: mergedTip } }],
  [`GET ${own}/commits/${tip}/status`]: { state: "pending", total_count: 2, statuses },
  [`GET ${own}/issues/5/comments`]: [{ ...say(1, ana, 1), body: "Which bread?" }],
  [`GET ${own}/pulls/5/reviews`]: [
    { ...say(1, ana, 2), state: "REQUEST_CHANGES", body: "No rye?", submitted_at: "2026-01-05T10:02:00Z" },
    { ...say(2, ben, 3), state: "APPROVED", submitted_at: "2026-01-05T10:03:00Z", comments_count: 2 },
    { ...say(3, ana, 5), state: "APPROVED", submitted_at: "2026-01-05T10:05:00Z" },
    { ...say(4, mara, 6), state: "REQUEST_REVIEW" },
  ],
  [`GET ${own}/pulls/5/reviews/2/comments`]: [
    { ...say(8, ben, 3), body: "Typo", path: "bread.txt", position: 4, pull_request_review_id: 2, resolver: mara },
    { ...say(9, mara, 4), body: "Mended", path: "bread.txt", position: 4, pull_request_review_id: 2, resolver: mara },
  ],
  [`GET ${own}/issues/5`]: { ...describePull(5), pull_request: { merged: false } },
  [`GET ${own}/issues/6`]: { number: 6, title: "No bread", html_url: page("issues", 6), state: "open", labels: [] },
  [`GET ${own}/issues?q=bread`]: [describePull(3), describePull(4), describePull(5)],
};

let folder: string;
let site: PlayedSite;
let forge: ForgeConnection;
let address: ForgeSite;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), "ruvak-gitea-"));
  site = new PlayedSite(({ method, url }): PlayedAnswer => {
    const asked = `${method} ${url.replace("/api/v1/", "")}`;
    const [path = "", query = ""] = asked.split(/(?=[?&])/);
    const body = answers[path + query] ?? answers[path];
    return body ? { body } : { status: 404, body: { message: "The target couldn't be found." } };
  });
  const host = await site.listen();
  await writePlayedTea(join(folder, "bin"), `http://${host}`);
  vi.stubEnv("PATH", [join(folder, "bin"), dirname(process.execPath)].join(":"));
  address = { forge: "codeberg", host, url: `http://${host}` };
  const module = new GiteaModule(folder);
  await module.findAccess(address);
  forge = module.connect(address);
});
afterEach(async () => {
  vi.unstubAllEnvs();
  await site.close();
  await rm(folder, { recursive: true });
});

const place = { project: "mara/supper", number: 5 };

test("of two programs the one is taken that can pass on requests", async () => {
  const older = join(folder, "bin/tea-cli");
  await writeFile(older, '#!/bin/sh\n[ "$1" = login ] && echo "[]" || exit 3\n', { mode: 0o755 });
  expect(await new GiteaModule(folder).findAccess(address)).toBe("authenticated");
  await rm(join(folder, "bin/tea"));
  const module = new GiteaModule(folder);
  expect(await module.findAccess(address)).toBe("unauthenticated");
});

test("only a site to which the program has a sign-in is asked", async () => {
  const module = new GiteaModule(folder);
  const access = (host: string) => module.findAccess({ forge: "gitea", host, url: `https://${host}` });
  expect(await access("gitea.evil.example")).toBe("unauthenticated");
  expect(await access("ssh.gitea.example")).toBe("authenticated");
  vi.stubEnv("PATH", folder);
  expect(await access("ssh.gitea.example")).toBe("cli_missing");
  expect(site.requests).toEqual([]);
});

test("a branch has its own requests only, with the last commit that they had when they were merged", async () => {
  const found = await forge.findRequests("mara/supper", ["bread", "main", "salad", "soup"]);
  expect(found.map(({ number, state, headRefName, headCommit }) => [number, state, headRefName, headCommit])).toEqual([
    [5, "open", "bread", tip],
    [2, "merged", "salad", mergedTip],
    [1, "merged", "soup", mergedTip],
  ]);
});

test("a server whose pages are smaller than it is asked for hides no request", async () => {
  const open = pulls.filter(({ state }) => state === "open");
  for (const [index, pull] of open.entries()) {
    const answer = { headers: { "x-total-count": `${open.length}` }, body: [pull] };
    site.faults.push({ on: new RegExp(`state=open.*&page=${index + 1}$`), answer });
  }
  expect(await forge.findRequests("mara/supper", ["bread"])).toMatchObject([{ number: 5 }]);
});

test("a request is told with its checks, reviews and conversation", async () => {
  const { status, isChanging, found } = await forge.readRequest(place);
  expect({ status, isChanging }).toMatchObject({
    isChanging: true,
    status: {
      forge: "codeberg",
      repoOwner: "mara",
      repoName: "supper",
      mergeable: "MERGEABLE",
      checks: [
        {
          name: "ci / unit",
          status: "failure",
          traits: ["warning"],
          url: `${address.url}/mara/supper/actions/runs/3/jobs/0`,
        },
        { name: "ci / lint", status: "pending", url: null },
      ],
      checksStatus: "failure",
      reviewDecision: "approved",
      forgeSpecific: { forge: "gitea", mergeable: true, hasMerged: false, ciStatus: "pending" },
    },
  });
  expect(await forge.findRequests("mara/supper", ["bread"])).toEqual([found]);
  const thread = { threadId: "2:bread.txt:4", threadIsResolved: true, reviewId: "review-2" };
  expect((await forge.readTimeline(place)).items).toMatchObject([
    { kind: "comment", id: "1", author: "ana", body: "Which bread?" },
    { kind: "review", id: "review-1", reviewState: "changes_requested" },
    { kind: "review", id: "review-2", author: "ben", reviewState: "approved" },
    { kind: "comment", body: "Typo", ...thread, location: { path: "bread.txt", line: 4 } },
    { kind: "comment", body: "Mended", ...thread },
    { kind: "review", id: "review-3" },
  ]);
});

test("what is found has its branches, and those of strangers their owner", async () => {
  const found = await forge.search("mara/supper", { text: "bread", limit: 20, kinds: ["change_request"] });
  expect(found.map((item) => item.headRefName)).toEqual(["bread", "unknown:main", "ben:bread"]);
  const both = ["issue", "change_request"] as const;
  expect(await forge.findByNumber("mara/supper", 5, both)).toMatchObject([
    { kind: "change_request", headRefName: "bread" },
  ]);
  expect(await forge.findByNumber("mara/supper", 6, both)).toMatchObject([{ kind: "issue", state: "open" }]);
  expect(await forge.findByNumber("mara/supper", 6, ["change_request"])).toEqual([]);
  expect(await forge.findByNumber("mara/supper", 7, both)).toEqual([]);
});

test("requests are made and merged as Gitea wants to hear it, and its refusals are told", async () => {
  const wanted = { headProject: "ben/supper", head: "bread", base: "main", title: "Bread", body: "" };
  site.faults.push({ on: /POST .*pulls$/, answer: { status: 201, body: describePull(9) } });
  expect(await forge.create("mara/supper", wanted)).toEqual({ number: 9, url: page("pulls", 9) });
  expect(site.requests.at(-1)!.body).toMatchObject({ head: "ben:bread", base: "main" });
  const refuse = (status: number, message: string) =>
    site.faults.push({ on: /merge$/, times: 1, answer: { status, body: { message } } });
  refuse(409, "head out of date");
  refuse(405, "Not all required status checks successful");
  site.faults.push({ on: /merge$/, answer: {} });
  const merge = () => forge.merge(place, { method: "squash", commit: tip! });
  await expect(merge()).rejects.toMatchObject({ kind: "moved" });
  await expect(merge()).rejects.toThrow("Codeberg says: Not all required status checks successful");
  await merge();
  expect(site.requests.at(-1)!.body).toEqual({ Do: "squash", head_commit_id: tip });
});

test("what is read has the names that Gitea's own types have", () => {
  expectTypeOf<keyof records.Pull>().toExtend<keyof gitea.PullRequest>();
  expectTypeOf<keyof records.Pull["head"]>().toExtend<keyof gitea.PRBranchInfo>();
  expectTypeOf<keyof records.CombinedStatus>().toExtend<keyof gitea.CombinedStatus>();
  expectTypeOf<keyof records.Status>().toExtend<keyof gitea.CommitStatus>();
  expectTypeOf<keyof records.Comment>().toExtend<keyof gitea.Comment>();
  expectTypeOf<keyof records.Review>().toExtend<keyof gitea.PullReview>();
  expectTypeOf<keyof records.ReviewComment>().toExtend<keyof gitea.PullReviewComment>();
  expectTypeOf<keyof records.Issue>().toExtend<keyof gitea.Issue>();
});
