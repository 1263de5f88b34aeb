/*
 * Runs the GitLab connection through the real program `glab` against a played site, with real Git
 * repositories in a temporary folder. Before each test a fresh site, project, clone and connection
 * are set up; the test then changes the played site or pushes commits, and looks at what the
 * connection tells or does. The tests at the end need neither program nor site: they check which
 * ways to merge a project's settings allow, and compare the record types with those of a published
 * package.
 */
import type * as gitlab from "@gitbeaker/core";
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import { createServer, type AddressInfo, type Socket } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, describe, expect, expectTypeOf, test, vi } from "vitest";
import { isInstalled } from "../../../../tests/forges/is-installed.ts";
import { Person } from "../../../../tests/forges/person.ts";
import { PlayedGitLab, type PlayedProject } from "../../../../tests/forges/played-gitlab.ts";
import { toErrorMessage } from "../../../../src/base/error-message.ts";
import type { MergeMethod } from "../../../../src/protocol/pull-request-messages.ts";
import type { ForgeConnection, ForgeSite } from "../forge-module.ts";
import { GitLabModule } from "./gitlab-module.ts";
import type * as records from "./gitlab-records.ts";
import { requireMethod } from "./merge-refusals.ts";

const site: ForgeSite = { forge: "gitlab", host: "gitlab.com", url: "https://gitlab.com" };
const both = ["change_request", "issue"] as const;

/**
 * These are set anew before each test, so no test sees the requests, issues or settings that
 * another has left behind.
 */
let folder: string;
let played: PlayedGitLab;
let project: PlayedProject;
let mara: Person;
let forge: ForgeConnection;

/**
 * A function, since the folder is known only once beforeEach has run.
 */
const module = () => new GitLabModule(folder);
/** What the site was asked since this was called last, without what is the same everywhere. */
const takeRequests = () =>
  played.site.requests
    .splice(0)
    .map(({ method, url }) => `${method} ${decodeURIComponent(url).replace("/api/v4/", "")}`);

/**
 * The first merge request that a test opens in the project has the number 1, so most calls need no
 * argument.
 */
const place = (number = 1) => ({ project: project.path, number });

/** Pushes a commit on a branch, and opens a merge request for it. */
async function openRequest(branch = "bread", title = "Bread with it") {
  // The commit is returned as well because merging has to name it, and the tests compare it with
  // the head that the connection reports.
  const commit = await mara.commit(branch, `${branch}.txt`, `${branch}\n`);
  await mara.push(branch);
  const request = await played.open(project, { sourceBranch: branch, title });
  return { request, commit };
}

// Where `glab` isn't installed these tests are skipped, while those after this block still run.
describe.skipIf(!isInstalled("glab"))("with its own program", () => {
  beforeEach(async () => {
    folder = await mkdtemp(join(tmpdir(), "ruvak-gitlab-"));
    played = new PlayedGitLab();
    // The second argument names a site that stands in the program's settings without a token; the
    // first test relies on it. The variables are stubbed rather than set, so that unstubAllEnvs
    // can put the old ones back.
    const environment = await played.signIn(join(folder, "glab"), ["gitlab.evil.example"]);
    for (const [name, value] of Object.entries(environment)) vi.stubEnv(name, value);
    project = await played.addProject("team/tools/supper", join(folder, "supper.git"));
    mara = await Person.clone(project.folder, join(folder, "mara"));
    await mara.commit("main", "menu.txt", "Soup\n");
    await mara.push("main");
    forge = module().connect(site);
  });
  afterEach(async () => {
    vi.unstubAllEnvs();
    await played.site.close();
    await rm(folder, { recursive: true });
  });

  // The steps build on each other: each stub stays in force for the rest of the test, so their
  // order can't be changed freely.
  test("the site of a stranger is never asked, whatever tokens there are", async () => {
    const access = async (host: string) => module().findAccess({ ...site, host });
    // Whatever goes to other sites would go by this way.
    const connections = vi.fn<(socket: Socket) => void>((socket) => void socket.destroy());
    // Counts connections and drops them at once. Port 0 lets the system choose a free one, which
    // is why the address is read only after "listening".
    const proxy = createServer(connections).listen(0, "127.0.0.1");
    await once(proxy, "listening");
    vi.stubEnv("HTTPS_PROXY", `http://127.0.0.1:${(proxy.address() as AddressInfo).port}`);
    expect(await access("gitlab.com")).toBe("authenticated");
    vi.stubEnv("GITLAB_TOKEN", "secret");
    // A token with no host named beside it counts for the default site alone. For another host it
    // is taken out of the environment, and the program has no user or token of its own there.
    expect(await access("gitlab.stranger.example")).toBe("unauthenticated");
    // Both lists have to be empty: neither the sign-in check for the known site nor the one for
    // the stranger may go over the network.
    expect([played.site.requests, connections.mock.calls]).toEqual([[], []]);
    proxy.close();
    // The scheme is cut off and the port kept, so this matches the host "code.example:8443". The
    // token then counts for it, and the check only runs `glab --version`.
    vi.stubEnv("GITLAB_HOST", "https://code.example:8443");
    expect(await access("code.example:8443")).toBe("authenticated");
    // It stands in the program's own settings, without a token, so that one may ask it, and still not send this one.
    expect(await access("gitlab.evil.example")).toBe("unauthenticated");
    // How this call ends doesn't matter. It is made for the request that it leaves behind at the
    // played site.
    await module()
      .connect({ ...site, host: "gitlab.evil.example" })
      .readProject("a/b")
      .catch(() => {});
    // Two requests are expected: one from the sign-in check, which falls back to `auth status` as
    // no user name is stored, and one from readProject.
    expect(played.site.requests.map(({ token }) => token)).toEqual(["", ""]);
    // A folder without `glab` as the whole path makes the program impossible to find. This has to
    // come last, since nothing after it could run the program.
    vi.stubEnv("PATH", project.folder);
    expect(await access("gitlab.com")).toBe("cli_missing");
  });

  test("a merge request is told with its pipeline, approvals and threads, and again when they have changed", async () => {
    // Two approvals are needed and only one is given below, so the decision has to be "pending".
    Object.assign(project, { approvalsRequired: 2, needsPipeline: true });
    const { request, commit } = await openRequest();
    // Each job stands for a rule: one is done, one still runs, one has failed but may, and one
    // waits for a person but is optional. The colour codes and the line end in the trace have to
    // be gone from the log that is told.
    const pipeline = await played.startPipeline(project, "bread", [
      { name: "compile", stage: "build", status: "success", duration: 12.5 },
      { name: "unit", stage: "test", status: "running" },
      { name: "spelling", stage: "test", status: "failed", allowFailure: true, trace: "\u001B[31mbraed\u001B[0m\r\n" },
      { name: "publish", stage: "deploy", status: "manual", allowFailure: true },
    ]);
    const bread = { author: "ana", body: "Which bread?", place: { path: "bread.txt", line: 1 } };
    const thread = played.say(request, bread);
    played.say(request, { author: "mara", body: "Rye." }, thread);
    played.approve(request, "ben");

    // The pipeline's "running" is kept under forgeSpecific, while the check and the overall status
    // both say "pending".
    expect(await forge.readRequest(place())).toMatchObject({
      isChanging: true,
      found: { number: 1, state: "open", headRefName: "bread", headCommit: commit },
      status: {
        url: "https://gitlab.com/team/tools/supper/-/merge_requests/1",
        mergeable: "MERGEABLE",
        projectPath: "team/tools/supper",
        repoOwner: "tools",
        repoName: "supper",
        reviewDecision: "pending",
        checks: [{ name: "Pipeline", status: "pending", checkRunId: pipeline.id }],
        checksStatus: "pending",
        forgeSpecific: {
          forge: "gitlab",
          approvalsRequired: 2,
          approvalsGiven: 1,
          pipelineStatus: "running",
          pipelineId: pipeline.id,
          detailedMergeStatus: "ci_still_running",
          blockingDiscussionsResolved: false,
        },
      },
    });
    const at = { path: "bread.txt", line: 1, isResolved: false, isOutdated: false };
    expect((await forge.readTimeline(place())).items).toMatchObject([
      { kind: "comment", author: "ana", body: "Which bread?", threadId: thread.id, location: at },
      { kind: "comment", author: "mara", body: "Rye.", threadId: thread.id },
      { kind: "review", author: "ben", reviewState: "approved", body: "" },
    ]);
    const details = await forge.readCheckDetails(project.path, { checkRunId: pipeline.id });
    const stages = details.pipeline!.stages.map(({ name, status, jobs }) => [
      name,
      status,
      jobs.map((job) => job.name),
    ]);
    // In "test" the permitted failure counts as a success beside the running job, so the stage is
    // "running". In "deploy" the only job is manual and optional, which makes it "skipped".
    expect(stages).toEqual([
      ["build", "success", ["compile"]],
      ["test", "running", ["unit", "spelling"]],
      ["deploy", "skipped", ["publish"]],
    ]);
    // A job that was allowed to fail is still listed among the failed ones, though it doesn't
    // spoil its stage.
    expect(details.failedJobs).toMatchObject([{ name: "spelling", logTail: "braed" }]);

    thread.isResolved = true;
    // The first approver takes the approval back after the second has given one. That needs both
    // the system note, which hides the older review in the timeline, and the shift, which removes
    // the first entry from the site's list. One approval is left.
    played.approve(request, "ana");
    played.say(request, { author: "ben", body: "unapproved this merge request", isSystem: true });
    request.approvedBy.shift();
    await played.endPipeline(pipeline);
    // The new commit changes the line that the thread stands on, so its position stays at the old
    // head and the comment has to be told as outdated.
    await mara.commit("bread", "bread.txt", "rye bread\n");
    await mara.push("bread");
    const { items } = await forge.readTimeline(place());
    // The list must match in length too, so these three entries also prove that neither the
    // withdrawn review nor the note about it is shown.
    expect(items).toMatchObject([
      { threadIsResolved: true, location: { isResolved: true, isOutdated: true } },
      { author: "mara" },
      { kind: "review", author: "ana" },
    ]);
    // The new commit has no pipeline yet.
    expect(await forge.readRequest(place())).toMatchObject({
      status: { checks: [], checksStatus: "none", forgeSpecific: { approvalsGiven: 1, pipelineId: null } },
    });
  });

  test("two small requests tell of all branches, and others' forks have none of them", async () => {
    const { request, commit } = await openRequest();
    const fork = await played.addProject("ben/supper", join(folder, "fork.git"), { forkedFrom: project });
    // The fork's branch has the same name as the project's own. A search by branch name alone
    // would find two requests below instead of one.
    const stranger = await played.open(project, { source: fork, sourceBranch: "bread" });
    const branches = ["bread", "main"];
    expect(await forge.findRequests(project.path, branches)).toMatchObject([{ number: 1, headCommit: commit }]);
    expect(takeRequests()).toHaveLength(3);
    expect(await forge.findRequests(project.path, branches)).toHaveLength(1);
    // The log was emptied by the call before, so this counts the second search alone. It needs one
    // request less than the first and asks only for what has been updated since, and for
    // pipelines.
    expect(takeRequests()).toEqual([expect.stringContaining("updated_after="), expect.stringContaining("pipelines?")]);
    // The version has to differ with no pipeline, with a running one and with a finished one,
    // although the merge request itself stays the same.
    const readVersion = async () => (await forge.findRequests(project.path, ["bread"]))[0]!.version;
    const versions = [await readVersion()];
    const pipeline = await played.startPipeline(project, "bread", [{ name: "unit", stage: "test", status: "running" }]);
    versions.push(await readVersion());
    await played.endPipeline(pipeline);
    versions.push(await readVersion());
    expect(new Set(versions).size).toBe(3);
    // Reading one request and searching by branch must arrive at the same version, or a comparison
    // between them would show a change where there is none.
    expect((await forge.readRequest(place())).found.version).toBe(versions[2]);
    await played.merge(request);
    const [merged] = await forge.findRequests(project.path, ["bread"]);
    expect(merged).toMatchObject({ state: "merged", headCommit: commit });
    expect(versions).not.toContain(merged!.version);
    // The fork's own requests are found in the project that it asks.
    const found = await forge.findRequests("ben/supper", ["bread"]);
    expect(found).toMatchObject([{ project: project.path, number: stranger.iid, state: "open" }]);
  });

  test("issues and merge requests are found by words and by number, and strangers' branches bear their owner", async () => {
    await openRequest("bread", "Bread with it");
    const fork = await played.addProject("ben/supper", join(folder, "fork.git"), { forkedFrom: project });
    await played.open(project, { source: fork, sourceBranch: "main", title: "Bread & butter" });
    // No source stands for a fork that is gone. Its owner can't be told any more, so the branch is
    // expected under "unknown".
    await played.open(project, { source: null, sourceBranch: "main", title: "More bread" });
    played.issues.push({ project, iid: 1, title: "No bread left", description: "Since Tuesday" });
    const search = { text: "BREAD", limit: 20, kinds: both };
    const found = (await forge.search(project.path, search)).map(
      (item) => `${item.kind} ${item.number} ${item.headRefName}`,
    );
    // Sorted, because the order of the results isn't tested here. Issues and merge requests are
    // numbered apart, so both have a number 1, and an issue has no branch.
    expect(found.toSorted()).toEqual([
      "change_request 1 bread",
      "change_request 2 ben:main",
      "change_request 3 unknown:main",
      "issue 1 undefined",
    ]);
    // Words that look like an option must be searched for as they are, and not change what the
    // program does.
    expect(await forge.search(project.path, { ...search, text: "--help", kinds: ["issue"] })).toEqual([]);
    expect(await forge.findByNumber(project.path, 1, both)).toMatchObject([
      { kind: "change_request", state: "open" },
      { kind: "issue", state: "open", title: "No bread left", body: "Since Tuesday", labels: ["food"] },
    ]);
    expect(await forge.findByNumber(project.path, 9, both)).toEqual([]);
  });

  test("a merge request is made within a project, and from a fork in the project that it was forked from", async () => {
    await mara.commit("bread", "bread.txt", "bread\n");
    await mara.push("bread");
    // The title and body look like a file reference, a placeholder and an option. They have to
    // arrive unchanged, which works because the body of a call goes to `glab` through its standard
    // input.
    const wanted = { headProject: project.path, head: "bread", base: "main", title: "@bread", body: "{branch}\n-F x" };
    const url = "https://gitlab.com/team/tools/supper/-/merge_requests/1";
    expect(await forge.create(project.path, wanted)).toEqual({ number: 1, url });
    expect(played.mergeRequests).toMatchObject([{ title: "@bread", description: "{branch}\n-F x", source: project }]);
    // A second request for the same branch is refused by the site, and its status 409 has to reach
    // the caller.
    await expect(forge.create(project.path, wanted)).rejects.toMatchObject({
      kind: "refused",
      status: 409,
    });
    const fork = await played.addProject("ben/supper", join(folder, "fork.git"), { forkedFrom: project });
    // The number is 2 because the request is counted in the target project, not in the fork that
    // it comes from.
    expect(await forge.create(project.path, { ...wanted, headProject: fork.path })).toMatchObject({ number: 2 });
    expect(played.mergeRequests[1]).toMatchObject({ source: fork, target: project });
  });

  test("it is merged as was chosen, also when another way had been chosen before", async () => {
    // The number of parents shows how it was merged: a merge commit has two, a squashed or rebased
    // one has one. The first case is marked for squashing beforehand, so the choice made in the
    // call has to override that mark.
    for (const { method, parents, mergeMethod = "merge", isSquashed = false } of [
      { method: "merge", parents: 2, isSquashed: true },
      { method: "squash", parents: 1 },
      { method: "rebase", parents: 1, mergeMethod: "ff" },
    ] as const) {
      project.mergeMethod = mergeMethod;
      // Starts each round from main as it was last fetched, so that no branch is built on the one
      // of the round before.
      await mara.run("checkout", "--quiet", "--detach", "origin/main");
      const { request, commit } = await openRequest(`by-${method}`);
      request.isSquashed = isSquashed;
      await forge.merge(place(request.iid), { method, commit });
      expect(request.state).toBe("merged");
      await mara.run("fetch", "--quiet");
      // The format %P prints the parents' hashes with spaces between them, so splitting the line
      // counts them.
      expect((await mara.run("log", "-1", "--format=%P", "origin/main")).split(" ")).toHaveLength(parents);
    }
  });

  test("a refusal says why", async () => {
    const { request, commit } = await openRequest();
    const merge = () => forge.merge(place(), { method: "merge", commit });
    project.approvalsRequired = 1;
    await expect(merge()).rejects.toThrow("GitLab can't merge it: it lacks approvals.");
    // The approval is still missing here, yet the lack of permission is what has to be told.
    project.canMerge = false;
    await expect(merge()).rejects.toMatchObject({ kind: "forbidden" });
    expect(request.state).toBe("opened");
  });

  test("nothing is merged but the commit that was named", async () => {
    const { request, commit } = await openRequest();
    const colleague = await Person.clone(project.folder, join(folder, "ana"));
    await colleague.run("checkout", "--quiet", "bread");
    const push = async () => {
      await colleague.commit("bread", "surprise.txt", "!\n");
      await colleague.push("bread");
    };
    // The push happens once, just before the site handles the merge call. The named commit is thus
    // still the newest when merging begins, and no longer when the site decides.
    played.site.faults.push({ on: /merge$/, times: 1, before: push });
    const wanted = { method: "merge", commit } as const;
    await expect(forge.merge(place(), wanted)).rejects.toMatchObject({ kind: "moved" });
    // By now the branch has moved already, so this covers the plain case after the race above.
    await expect(forge.mergeWhenReady(place(), wanted)).rejects.toMatchObject({ kind: "moved" });
    expect(request.state).toBe("opened");
  });

  test("GitLab merges by itself when the pipeline is over, unless it is told not to", async () => {
    project.needsPipeline = true;
    const { request, commit } = await openRequest();
    const jobs = [{ name: "unit", stage: "test", status: "running" }];
    const pipeline = await played.startPipeline(project, "bread", jobs);
    const isWaiting = async () => {
      const { status } = await forge.readRequest(place());
      return (status.forgeSpecific as { mergeWhenPipelineSucceeds: boolean }).mergeWhenPipelineSucceeds;
    };
    const wanted = { method: "squash", commit } as const;
    await forge.mergeWhenReady(place(), wanted);
    expect([await isWaiting(), request.state]).toEqual([true, "opened"]);
    await forge.cancelMerge(place());
    // The second call has nothing left to cancel and must still succeed.
    await forge.cancelMerge(place());
    expect(await isWaiting()).toBe(false);
    // Asked for again after being cancelled. This time the end of the pipeline sets off the merge,
    // and the chosen squash must have been kept until then.
    await forge.mergeWhenReady(place(), wanted);
    await played.endPipeline(pipeline);
    expect(request).toMatchObject({ state: "merged", isSquashed: true });
  });
});

/**
 * Gives an empty string when the method is allowed, and otherwise the message of the refusal, so
 * that both outcomes fit in one line of a test.
 */
const findRefusal = (method: MergeMethod, merge_method: string, squash_option: string) => {
  try {
    requireMethod({ id: 1, path_with_namespace: "a/b", merge_method, squash_option }, method);
    return "";
  } catch (error) {
    return toErrorMessage(error);
  }
};

// The options "default_on" and "default_off" leave the choice open, while "never" and "always"
// take it away. With "ff" there are no merge commits, and with "rebase_merge" there is always one,
// so a plain rebase is refused as well.
test("a way to merge that the project doesn't have is refused", () => {
  expect(findRefusal("merge", "merge", "default_on")).toBe("");
  expect(findRefusal("squash", "ff", "default_off")).toBe("");
  expect(findRefusal("rebase", "ff", "default_off")).toBe("");
  expect(findRefusal("merge", "ff", "default_off")).toMatch("no merge commits");
  expect(findRefusal("rebase", "rebase_merge", "default_off")).toMatch("a merge commit each time");
  expect(findRefusal("squash", "merge", "never")).toMatch("doesn't squash");
  expect(findRefusal("merge", "merge", "always")).toMatch("squashes");
});

/** The package's types admit any name besides those that they list: only the listed ones count here. */
type Listed<T> = keyof { [K in keyof T as string extends K ? never : K]: T[K] };

// These lines compare types only and do nothing at run time, so a wrong name shows up when the
// types are checked, not when the test is run.
test("what is read has the names that GitLab's own types have", () => {
  expectTypeOf<keyof records.MergeRequest>().toExtend<Listed<gitlab.ExpandedMergeRequestSchema>>();
  expectTypeOf<keyof records.Pipeline>().toExtend<Listed<gitlab.ExpandedPipelineSchema>>();
  expectTypeOf<keyof records.Job>().toExtend<Listed<gitlab.JobSchema>>();
  expectTypeOf<keyof records.Issue>().toExtend<Listed<gitlab.IssueSchema>>();
  expectTypeOf<keyof records.Discussion>().toExtend<Listed<gitlab.DiscussionSchema>>();
  // It lacks this one.
  expectTypeOf<Exclude<keyof records.Note, "resolved">>().toExtend<Listed<gitlab.MergeRequestDiscussionNoteSchema>>();
  expectTypeOf<Exclude<keyof records.GitLabProject, "forked_from_project">>().toExtend<Listed<gitlab.ProjectSchema>>();
});
