import { rm } from "node:fs/promises";
import { join } from "node:path";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import type { DaemonClient } from "../../src/client/daemon-client.ts";
import type { SessionOutboundMessage } from "../../src/protocol/session-messages.ts";
import { isInstalled } from "../../tests/forges/is-installed.ts";
import { Person } from "../../tests/forges/person.ts";
import { PlayedGitHub, type PlayedRepository } from "../../tests/forges/played-github.ts";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";
import { asIsNow } from "../world/forge/forge.ts";

const local = prepareLocalDaemon();
const address = "https://github.com/mara/supper.git";

describe.skipIf(!isInstalled("gh"))("with the forge's own program, and a forge on this machine", () => {
  let folder: string;
  let played: PlayedGitHub;
  let repository: PlayedRepository;
  let mara: Person;
  let theo: Person;
  let client: DaemonClient;

  beforeAll(async () => {
    folder = `${local.home}-forge`;
    played = new PlayedGitHub();
    for (const [name, value] of Object.entries(await played.signIn(join(folder, "gh")))) vi.stubEnv(name, value);
    repository = await played.addRepository("mara/supper", join(folder, "supper.git"));
    mara = await Person.clone(repository.folder, join(folder, "mara"), address);
    await mara.commit("main", "menu.txt", "Soup\n");
    await mara.push("main");
    theo = await Person.clone(repository.folder, join(folder, "theo"), address);
  });
  beforeEach(async () => {
    client = await local.connect();
  });
  afterAll(async () => {
    await played.site.close();
    await rm(folder, { recursive: true });
  });

  /** A workspace of its own with a commit on a new branch. */
  async function begin(branch: string): Promise<Person> {
    const source = { kind: "worktree" as const, cwd: mara.folder, branchName: branch, baseBranch: "origin/main" };
    const { workspace } = await client.createWorkspace({ source });
    const person = new Person(workspace!.workspaceDirectory);
    await person.commit(branch, `${branch}.txt`, `${branch}\n`);
    return person;
  }
  const findPull = (head: string) => played.pulls.filter((pull) => pull.head === head);
  const read = async ({ folder: cwd }: Person) => client.checkoutPrStatus(cwd);

  test("from a commit to a merged request, while others review it, and push just before", async () => {
    const cook = await begin("bread");
    const cwd = cook.folder;
    expect(await read(cook)).toMatchObject({ authState: "authenticated", status: null, error: null });
    const created = await client.checkoutPrCreate(cwd, { title: "Bread" });
    expect(created).toMatchObject({ number: 1, url: "https://github.com/mara/supper/pull/1", error: null });
    expect(await client.checkoutPrCreate(cwd, {})).toMatchObject({ number: 1, error: null });
    const [pull] = findPull("bread");
    const check = await played.startCheck(repository, "bread", "Test");
    await played.endCheck(check, "FAILURE");
    played.review(pull!, "theo", "CHANGES_REQUESTED", "Rye!");
    await client.checkoutRefresh(cwd);
    const failed = { checksStatus: "failure", checks: [{ name: "Test", status: "failure" }] };
    expect((await read(cook)).status).toMatchObject({ title: "Bread", state: "open", ...failed });
    const timeline = { cwd, prNumber: 1, repoOwner: "mara", repoName: "supper" };
    expect((await client.pullRequestTimeline(timeline)).items).toMatchObject([{ author: "theo", body: "Rye!" }]);

    await theo.run("fetch", "--quiet");
    await theo.run("checkout", "--quiet", "--track", "origin/bread");
    const rye = await theo.commit("bread", "bread.txt", "Rye\n");
    await theo.push("bread");
    const refusal = { code: "NOT_ALLOWED", message: expect.stringContaining("Pull or push first") };
    expect(await client.checkoutPrMerge(cwd, { method: "squash" })).toMatchObject({ success: false, error: refusal });
    expect(pull!.state).toBe("OPEN");
    await client.checkoutPull(cwd);
    expect(await client.checkoutPrMerge(cwd, { method: "squash" })).toMatchObject({ success: true, error: null });
    expect(pull).toMatchObject({ state: "MERGED", commit: rye });
    expect((await read(cook)).status).toMatchObject({ state: "merged", isMerged: true });
    // Forges tidy up, and other commits have the work now: nothing would be lost with these.
    await cook.run("push", "--quiet", "origin", "--delete", "bread");
    await client.getCheckoutStatus(cwd);
    const find = async () => (await client.fetchWorkspaces()).entries.find((each) => each.workspaceDirectory === cwd);
    await expect.poll(async () => (await find())?.gitRuntime?.aheadOfOrigin).toBe(0);
    await cook.commit("bread", "bread.txt", "And more\n"); // Which makes the branch a new one.
    await client.getCheckoutStatus(cwd);
    await expect.poll(async () => (await read(cook)).status).toBeNull();
  });

  test("what happened without an answer has happened once", async () => {
    const cook = await begin("soup");
    played.site.faults.push({ on: /POST .*pulls$/, isLost: true });
    expect(await client.checkoutPrCreate(cook.folder, {})).toMatchObject({ error: null });
    expect(findPull("soup")).toHaveLength(1);
    played.site.faults.push({ on: /PUT .*merge$/, isLost: true });
    expect(await client.checkoutPrMerge(cook.folder, { method: "merge" })).toMatchObject({ success: true });
    expect(findPull("soup")).toMatchObject([{ state: "MERGED" }]);
  });

  test("what is known stays while the forge can't be asked, which says why", async () => {
    const cook = await begin("salad");
    await client.checkoutPrCreate(cook.folder, { title: "Salad" });
    const status = { title: "Salad", state: "open" };
    const ask = async (answer: object) => {
      played.site.faults.push({ on: /./, times: 100, answer });
      await client.checkoutRefresh(cook.folder);
      played.site.faults.length = 0;
      return read(cook);
    };
    expect(await ask({ status: 502, body: "<html>" })).toMatchObject({
      authState: "error",
      githubFeaturesEnabled: true,
      error: { message: "GitHub can't answer at the moment (502)." },
      status,
    });
    expect(await ask({ status: 401, body: { message: "Bad credentials" } })).toMatchObject({
      authState: "unauthenticated",
      githubFeaturesEnabled: false,
      error: null,
      status,
    });
    await client.checkoutRefresh(cook.folder);
    expect(await read(cook)).toMatchObject({ authState: "authenticated", error: null, status });
  });

  test("a request opens with what it has now, though its branch was here before", async () => {
    await theo.commit("pie", "pie.txt", "Apples\n");
    await theo.push("pie");
    await mara.run("fetch", "--quiet");
    await mara.run("branch", "--quiet", "--track", "pie", "origin/pie");
    const last = await theo.commit("pie", "pie.txt", "Pears\n");
    await theo.push("pie");
    const { number } = await played.open(repository, { head: "pie", title: "Pie" });
    const checkoutSource = { kind: "change_request" as const, number };
    const { workspace } = await client.createWorkspace({
      source: { kind: "worktree", cwd: mara.folder, checkoutSource },
    });
    const opened = new Person(workspace!.workspaceDirectory);
    expect(await opened.run("log", "-1", "--format=%H %D")).toContain(`${last} HEAD -> pie`);
  });

  test("a stranger's request opens under a name of its own, and is merged by its number", async () => {
    const fork = await played.addRepository("lena/supper", join(folder, "lena.git"), { parent: repository });
    const lena = await Person.clone(fork.folder, join(folder, "lena"));
    const commit = await lena.commit("main", "cake.txt", "Cake\n");
    await lena.push("main");
    const { number } = await played.open(repository, { head: "main", source: fork, title: "Cake" });
    const checkoutSource = { kind: "change_request" as const, number };
    const source = { kind: "worktree" as const, cwd: mara.folder, checkoutSource };
    const { workspace } = await client.createWorkspace({ source });
    const opened = new Person(workspace!.workspaceDirectory);
    expect(await opened.run("log", "-1", "--format=%H %D")).toContain(`${commit} HEAD -> lena-main`);
    expect((await read(opened)).status).toMatchObject({ number, title: "Cake", state: "open" });
    expect((await read(mara)).status).toBeNull();
    const last = await lena.commit("main", "cake.txt", "Cake with cherries\n");
    await lena.push("main");
    const news = await local.daemon.host.world.forge.read(opened.folder, asIsNow);
    expect(news.status).toMatchObject({ headCommit: last, mergeable: "MERGEABLE" });
    await client.checkoutRefresh(opened.folder);
    const behind = async () => (await client.getCheckoutStatus(opened.folder)).behindOfOrigin;
    await expect.poll(behind).toBe(1);
    await client.checkoutPull(opened.folder);
    expect(await opened.run("rev-parse", "HEAD")).toBe(last);
    // It would become another branch, and no longer be this request.
    const refusal = { code: "NOT_ALLOWED", message: expect.stringContaining("comes from another repository") };
    expect(await client.checkoutPush(opened.folder)).toMatchObject({ success: false, error: refusal });
    expect(await client.checkoutPrMerge(opened.folder, { method: "merge" })).toMatchObject({ success: true });
    expect(await theo.run("ls-remote", "origin", "main")).toBe(await mara.run("ls-remote", "origin", "main"));
    expect((await read(opened)).status).toMatchObject({ number, isMerged: true });
  });

  test("a fork's branch goes to the repository that it was forked from, if the checkout knows that", async () => {
    const fork = await played.addRepository("ana/supper", join(folder, "ana.git"), { parent: repository });
    const ana = await Person.clone(fork.folder, join(folder, "ana"), "https://github.com/ana/supper.git");
    await client.createWorkspace({ source: { kind: "directory", path: ana.folder } });
    await ana.commit("tea", "tea.txt", "Tea\n");
    const within = { url: "https://github.com/ana/supper/pull/1", error: null };
    expect(await client.checkoutPrCreate(ana.folder, {})).toMatchObject(within);
    await ana.run("remote", "add", "upstream", address);
    await ana.commit("coffee", "coffee.txt", "Coffee\n");
    const { url, number } = await client.checkoutPrCreate(ana.folder, { title: "Coffee" });
    expect(url).toBe(`https://github.com/mara/supper/pull/${number}`);
    expect(findPull("coffee")).toMatchObject([{ repository, source: fork, base: "main" }]);
    expect((await read(ana)).status).toMatchObject({ title: "Coffee", projectPath: "mara/supper" });
  });

  test("a commit asks the forge nothing, and one answer serves all workspaces of a repository", async () => {
    const [one, other] = [await begin("rice"), await begin("beans")];
    for (const cook of [one, other]) await client.checkoutPrCreate(cook.folder, {});
    await client.checkoutRefresh(one.folder); // What is known counts for seconds only, and a busy machine needs them.
    played.points = 0;
    await one.commit("rice", "rice.txt", "More\n");
    await client.getCheckoutStatus(one.folder);
    await read(one);
    await read(other);
    expect(played.points).toBe(0);
    const [pull] = findPull("beans");
    played.comment(pull!, "theo", "Hm.");
    const told = new Map<string, unknown>();
    const events = client.observeEvents(["checkout_status_update"]);
    const update = (message: SessionOutboundMessage) => {
      if (message.type !== "checkout_status_update" || !message.payload.prStatus) return;
      told.set(message.payload.cwd, message.payload.prStatus.status?.forgeSpecific);
    };
    events.subscribe({ snapshot() {}, update });
    await events.ready;
    await client.checkoutRefresh(one.folder);
    const news = { updatedAt: pull!.updatedAt };
    await expect.poll(() => told.get(other.folder)).toMatchObject(news);
  });

  test("what was pushed after the checks is not merged with them, and they go at once", async () => {
    const cook = await begin("stew");
    const cwd = cook.folder;
    await client.checkoutPrCreate(cwd, {});
    await played.endCheck(await played.startCheck(repository, "stew", "Test"), "SUCCESS");
    await client.checkoutRefresh(cwd);
    const { status: checked } = await read(cook);
    expect(checked).toMatchObject({ checksStatus: "success", headCommit: await cook.run("rev-parse", "HEAD") });

    const told: unknown[] = [];
    const events = client.observeEvents(["checkout_status_update"]);
    const update = (message: SessionOutboundMessage) => {
      const { prStatus = null, cwd: place = "" } = message.type === "checkout_status_update" ? message.payload : {};
      if (place === cwd && prStatus) told.push(prStatus.status?.checksStatus);
    };
    events.subscribe({ snapshot() {}, update });
    await events.ready;
    await cook.commit("stew", "stew.txt", "Burnt\n");
    played.site.faults.push({ on: /./, times: 100, delay: 5000 });
    await client.checkoutPush(cwd);
    await expect.poll(() => told.at(-1), { timeout: 3000 }).toBe("none");
    played.site.faults.length = 0;
    const shown = { branch: "stew", commit: checked!.headCommit };
    const refusal = { message: expect.stringContaining("newer commits") };
    expect(await client.checkoutPrMerge(cwd, { method: "merge", shown })).toMatchObject({ error: refusal });
  });
});
