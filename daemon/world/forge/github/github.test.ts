/*
 * Runs the GitHub connection through the installed `gh` against a played site. Each test starts
 * with a signed-in environment, a repository with one commit on main, and a new connection; it
 * then changes what the site holds and looks at what the connection tells. The variables below are
 * shared and filled before each test, so the helpers that read them work only inside one. Answers
 * that a test wants word for word are queued as faults of the site.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { isInstalled } from "../../../../tests/forges/is-installed.ts";
import { Person } from "../../../../tests/forges/person.ts";
import { PlayedGitHub, type PlayedRepository } from "../../../../tests/forges/played-github.ts";
import type { ForgeConnection, ForgeSite } from "../forge-module.ts";
import { GitHubModule } from "./github-module.ts";

const site: ForgeSite = { forge: "github", host: "github.com", url: "https://github.com" };
const both = ["change_request", "issue"] as const;
/**
 * A new repository numbers its pull requests from 1, so the default is the first one that a test
 * opens.
 */
const place = (number = 1) => ({ project: "mara/supper", number });

let folder: string;
let played: PlayedGitHub;
let repository: PlayedRepository;
let mara: Person;
let forge: ForgeConnection;

/**
 * A function, because `folder` has no value until the setup has run.
 */
const module = () => new GitHubModule(folder);

/** What comes of a request that the site answers like this. */
async function refuse(status: number, message: string): Promise<unknown> {
  // The pattern fits the path that `readProject` asks for, "repos/mara/supper". The rejection is
  // handed back as a value, so that a test can match its kind and message.
  played.site.faults.push({ on: /repos/, times: 1, answer: { status, body: { message } } });
  return forge.readProject("mara/supper").catch((error: unknown) => error);
}

/** Pushes a commit on a branch, and opens a pull request for it. */
async function openPull(head = "bread", wanted: Parameters<PlayedGitHub["open"]>[1] = { head }) {
  // The one word serves as branch, file name and content. The branch is pushed before the request
  // is opened, so that the request has this commit as its head.
  const commit = await mara.commit(head, `${head}.txt`, `${head}\n`);
  await mara.push(head);
  return { commit, pull: await played.open(repository, wanted) };
}

describe.skipIf(!isInstalled("gh"))("with its own program", () => {
  beforeEach(async () => {
    folder = await mkdtemp(join(tmpdir(), "ruvak-github-"));
    played = new PlayedGitHub();
    // This has to come before anything is asked: the module reads `process.env` when it is called,
    // and `gh` inherits what is set here.
    for (const [name, value] of Object.entries(await played.signIn(join(folder, "gh")))) vi.stubEnv(name, value);
    repository = await played.addRepository("mara/supper", join(folder, "supper.git"));
    mara = await Person.clone(repository.folder, join(folder, "mara"));
    await mara.commit("main", "menu.txt", "Soup\n");
    await mara.push("main");
    // A new connection for each test, because it remembers merge states, renamed repositories and
    // whether the server is an old one.
    forge = module().connect(site);
  });
  afterEach(async () => {
    vi.unstubAllEnvs();
    await played.site.close();
    await rm(folder, { recursive: true });
  });

  test("the site of a stranger gets no request, and never a token", async () => {
    const access = (host: string) => module().findAccess({ ...site, host });
    // A token for company servers lies in the environment now, yet it counts for no host but
    // github.com and the one in GH_HOST. The stranger therefore stays "unauthenticated".
    vi.stubEnv("GH_ENTERPRISE_TOKEN", "secret");
    expect(await Promise.all(["github.com", "github.evil.example"].map(access))).toEqual([
      "authenticated",
      "unauthenticated",
    ]);
    // Access is found out with `gh config get`, which reads local settings and asks no site.
    expect(played.site.requests).toEqual([]);
    const stranger = module().connect({ ...site, host: "github.evil.example" });
    // Reading a project does ask the host that was named, but `buildEnvironment` takes the four
    // token variables away first.
    await expect(stranger.readProject("a/b")).rejects.toMatchObject({ kind: "signedOut" });
    expect(played.site.requests.map(({ host, token }) => ({ host, token }))).toEqual([
      { host: "github.evil.example", token: "" },
    ]);
    vi.stubEnv("GH_HOST", "github.evil.example"); // The person says so.
    expect(await access("github.evil.example")).toBe("authenticated");
    // A folder without `gh` in it, so that the program isn't found. That has to come out as an
    // answer, not as an error.
    vi.stubEnv("PATH", mara.folder);
    expect(await access("github.com")).toBe("cli_missing");
  });

  test("a pull request is told with its checks, reviews and threads, and differs when somebody has changed them", async () => {
    const { commit, pull } = await openPull();
    const check = await played.startCheck(repository, "bread", "Test");
    // The check has started and not ended, which is enough for `isChanging`, although GitHub knows
    // already that the request can be merged.
    const before = await forge.readRequest(place());
    expect(before).toMatchObject({
      isChanging: true,
      found: { project: "mara/supper", number: 1, state: "open", headRefName: "bread", headCommit: commit },
      status: {
        url: "https://github.com/mara/supper/pull/1",
        checks: [{ name: "Test", status: "pending", workflow: "CI", checkRunId: check.id }],
        checksStatus: "pending",
        mergeable: "MERGEABLE",
        forgeSpecific: { forge: "github", mergeStateStatus: "UNSTABLE" },
      },
    });
    const annotation = { path: "bread.txt", line: 1, message: "Which bread?" };
    // Three lines with a time before each, the first one coloured. Of these the expected tail
    // keeps "braed" and "##[error]1": times and colours are gone, and so is "Tidied up", which
    // comes after the error.
    const log =
      "2026-01-01T00:00:00.0Z \u001B[31mbraed\u001B[0m\n2026-01-01T00:00:00.0Z ##[error]1\n2026-01-01T00:00:00.0Z Tidied up";
    await played.endCheck(check, "FAILURE", { log, annotations: [annotation] });
    const thread = played.startThread(pull, "theo", "Rye?", { path: "bread.txt", line: 1 });
    played.comment(pull, "mara", "Yes.");
    played.review(pull, "priya", "CHANGES_REQUESTED");
    const after = await forge.readRequest(place());
    // The version is how a caller notices a change without comparing everything, so a finished
    // check and new remarks have to alter it.
    expect(after.found.version).not.toBe(before.found.version);
    expect(after).toMatchObject({
      isChanging: false,
      status: { checks: [{ status: "failure", duration: "1m 5s" }], checksStatus: "failure" },
    });
    const location = { path: "bread.txt", line: 1, isResolved: false, isOutdated: false };
    // The items are expected in the order in which they were made, with the thread's place in the
    // file on its comment.
    expect((await forge.readTimeline(place())).items).toMatchObject([
      { kind: "comment", author: "theo", body: "Rye?", threadId: thread.id, location },
      { kind: "comment", author: "mara", body: "Yes." },
      { kind: "review", author: "priya", reviewState: "changes_requested" },
    ]);
    expect(await forge.readCheckDetails("mara/supper", { checkRunId: check.id })).toMatchObject({
      annotations: [{ path: "bread.txt", startLine: 1, message: "Which bread?" }],
      failedJobs: [{ name: "Test", logTail: "braed\n##[error]1", logTruncated: false }],
    });
    // A check that ran out of time counts among the failed jobs too, with its own conclusion.
    await played.endCheck(check, "TIMED_OUT");
    expect(await forge.readCheckDetails("mara/supper", { checkRunId: check.id })).toMatchObject({
      failedJobs: [{ conclusion: "timed_out", logTail: "braed\n##[error]1" }],
    });
    // For GitHub this check has ended, but a person still has to act, so it is told as pending
    // with a trait.
    await played.endCheck(check, "ACTION_REQUIRED");
    const [waiting] = (await forge.readRequest(place())).status.checks;
    expect(waiting).toMatchObject({ status: "pending", traits: ["action_required"] });
    expect(waiting).not.toHaveProperty("duration"); // Or it would read as running.
  });

  test("a branch has the requests that were made of it, here or in the repository that was forked, and no fork's", async () => {
    await openPull();
    const fork = await played.addRepository("lena/supper", join(folder, "lena.git"), { parent: repository });
    const lena = await Person.clone(fork.folder, join(folder, "lena"));
    // The fork's "bread" becomes number 2 and its "main" number 3, both opened in mara's
    // repository, where number 1 comes from her own "bread".
    for (const head of ["bread", "main"]) {
      await lena.run("checkout", "--quiet", "-B", head, `origin/${head}`);
      await lena.commit(head, "lena.txt", head);
      await lena.push(head);
      await played.open(repository, { head, source: fork });
    }
    // "none" is a branch without requests, and adds nothing to the list.
    const find = async (project: string) =>
      (await forge.findRequests(project, ["bread", "main", "none"])).map(({ number }) => number);
    expect(await find("mara/supper")).toEqual([1]);
    // These were opened in the parent, and are found from the fork because their head repository
    // is the fork.
    expect(await find("lena/supper")).toEqual([2, 3]);
    // Twenty others with a branch of this name have come since.
    for (let other = 0; other < 21; other += 1) {
      // Numbers 4 to 24. The query looks at the newest 20 of a branch, which are 5 to 24, so
      // number 1 is no longer among them and has to be found by the second way, with owner and
      // branch.
      await played.open(repository, { head: "bread", source: fork, state: "CLOSED" });
    }
    expect(await find("mara/supper")).toEqual([1]);
    // The search becomes `repo:mara/supper main "repo:lena/supper" " x"`: the second "repo:" is a
    // quoted word and can't lead to the other repository, and the open quotation mark is gone.
    const hits = await forge.search("mara/supper", { text: 'main repo:lena/supper "x', limit: 20, kinds: both });
    expect(hits).toEqual([]);
    expect(await forge.findByNumber("mara/supper", 3, both)).toMatchObject([{ headRefName: "lena:main" }]);
    expect(await forge.findByNumber("mara/supper", 99, both)).toEqual([]);
  });

  test("only the commit that is named is merged, at once or when its checks have passed", async () => {
    const { commit } = await openPull();
    // Names the first commit. The branch moves on right after, so a merge that still asks for this
    // one has to fail as "moved".
    const wanted = { method: "squash" as const, commit };
    const next = await mara.commit("bread", "bread.txt", "More\n");
    await mara.push("bread");
    await expect(forge.merge(place(), wanted)).rejects.toMatchObject({ kind: "moved" });
    repository.isProtected = true;
    const refusal = { kind: "refused", message: expect.stringContaining("At least 1 approving review") };
    await expect(forge.merge(place(), { ...wanted, commit: next })).rejects.toMatchObject(refusal);
    // What was refused a moment ago is accepted here, since it waits for the approval instead of
    // merging.
    await forge.mergeWhenReady(place(), { ...wanted, commit: next });
    const auto = async () => (await forge.readRequest(place())).status.forgeSpecific;
    expect(await auto()).toMatchObject({ autoMergeRequest: { mergeMethod: "SQUASH", enabledBy: "mara" } });
    await forge.cancelMerge(place());
    expect(await auto()).toMatchObject({ autoMergeRequest: null });
    repository.isProtected = false; // There is nothing to wait for any more.
    // With nothing to wait for, `mergeWhenReady` falls back to merging at once, and the request is
    // merged when it returns.
    await forge.mergeWhenReady(place(), { ...wanted, commit: next });
    expect((await forge.readRequest(place())).found).toMatchObject({ state: "merged", headCommit: next });
    repository.hasMergeQueue = true;
    const queued = await openPull("soup");
    // A plain merge, but the queue turns it into a request to merge when ready, so the pull
    // request is still open afterwards.
    await forge.merge(place(2), { method: "merge", commit: queued.commit });
    expect(queued.pull).toMatchObject({ state: "OPEN", autoMerge: { mergeMethod: "MERGE" } });
  });

  test("a refusal comes in the forge's words, with what helps", async () => {
    const enforced = "Resource protected by organization SAML enforcement";
    expect(await refuse(403, enforced)).toMatchObject({
      kind: "forbidden",
      message: expect.stringMatching(new RegExp(`^GitHub says: ${enforced}\\. .*sign in again`)),
    });
    expect(await refuse(404, "Not Found")).toMatchObject({ kind: "notFound" });
    // Several are asked about in one query.
    const errors = [
      { type: "FORBIDDEN", path: ["r0"], message: enforced },
      { type: "NOT_FOUND", path: ["r1"], message: "Could not resolve to a Repository" },
    ];
    played.site.faults.push({ on: /graphql/, times: 1, answer: { body: { data: { r0: null, r1: null }, errors } } });
    // Both are started before either is awaited, so that they can share the one query. The error's
    // path ties "r0" to the first, which fails with GitHub's reason; the second is merely null,
    // which becomes "notFound". `allSettled` is needed because both reject.
    const [hidden, missing] = await Promise.allSettled([place(), place(2)].map((each) => forge.readRequest(each)));
    expect(hidden).toMatchObject({ reason: { kind: "forbidden", message: expect.stringContaining(enforced) } });
    expect(missing).toMatchObject({ reason: { kind: "notFound" } });
  });

  test("a company's older server is asked again without what it doesn't know", async () => {
    await openPull();
    // The words "doesn't exist on type" are what `GraphQl` goes by when it takes a server for an
    // old one.
    const message = "Field 'isInMergeQueue' doesn't exist on type 'PullRequest'";
    played.site.faults.push({ on: /graphql/, times: 1, answer: { body: { errors: [{ message }] } } });
    expect((await forge.readRequest(place())).found.state).toBe("open");
    const queries = played.site.requests.map(({ body }) => JSON.stringify(body));
    // Two queries for one read: the first with the newer field, the second written anew without
    // it.
    expect(queries.map((query) => query.includes("isInMergeQueue"))).toEqual([true, false]);
  });

  test("a site that wants it is left in peace for as long as it says", async () => {
    await openPull();
    // The status is 200, as the limit is told among the errors of the answer. The header counts in
    // seconds since 1970, so 600 more are the 10 minutes of the message.
    const answer = { status: 200, headers: { "x-ratelimit-reset": `${Date.now() / 1000 + 600}` } };
    const limited = { data: null, errors: [{ type: "RATE_LIMITED", message: "API rate limit exceeded" }] };
    played.site.faults.push({ on: /graphql/, times: 1, answer: { ...answer, body: limited } });
    const message = "GitHub has had too many requests from you, and is asked again in 10 minutes.";
    // The second round has to fail with the same words and without asking, which the single
    // request below proves.
    for (let time = 0; time < 2; time += 1) {
      await expect(forge.readRequest(place())).rejects.toMatchObject({ kind: "tooMany", message });
    }
    expect(played.site.requests).toHaveLength(1);
  });
});
