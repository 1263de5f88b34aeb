/*
 * Plays random runs of twelve moves against a local daemon and a played forge, and compares what
 * the host says in the end with what the forge holds. Each test opens a `Stage`, which gives
 * GitLab and GitHub one shape, and hands it to `Play.begin`; `run` then rolls the moves. Moves
 * that ask the daemon to create or merge first put at most one fault in its way, and check the
 * forge's list right afterwards. What the daemon tells unasked is kept in `#pushed`, which
 * syncing, merging and the last comparison read.
 */
import assert from "node:assert/strict";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import type { DaemonClient } from "../../../src/client/daemon-client.ts";
import type { CheckoutPrStatus } from "../../../src/protocol/checkout-records.ts";
import type { SessionOutboundMessage } from "../../../src/protocol/session-messages.ts";
import { createDice } from "../../../tests/fakes/dice.ts";
import { isInstalled } from "../../../tests/forges/is-installed.ts";
import { Person } from "../../../tests/forges/person.ts";
import { PlayedGitHub } from "../../../tests/forges/played-github.ts";
import { PlayedGitLab } from "../../../tests/forges/played-gitlab.ts";
import type { PlayedFault, PlayedSite } from "../../../tests/forges/played-site.ts";
import { prepareLocalDaemon } from "../../../tests/local-daemon.ts";

/**
 * Both can be set from outside: FORGE_SEED=7 with FORGE_PLAYS=3 plays the seeds 7, 8 and 9.
 * Without them only seed 2 is played.
 */
const PLAYS = Number(process.env["FORGE_PLAYS"] ?? 1);
const FIRST_SEED = Number(process.env["FORGE_SEED"] ?? 2);
const STEPS = 12;

const local = prepareLocalDaemon();
const branch = "work";
/** An agent's own. */
const other = "private";

/** A repository on one of the forges. */
interface Stage {
  site: PlayedSite;
  address: string;
  /** Where it really is. */
  repository: string;
  /** The oldest first. */
  list: () => { number: number; state: string; commit: string }[];
  /** As somebody does it in the browser, with all that are open. */
  merge: () => Promise<void>;
  close: () => void;
  /** Gives what ends it. */
  startCheck: () => Promise<() => Promise<void>>;
  creates: RegExp;
  merges: RegExp;
  /** Has it merged when it is ready. */
  waits: RegExp;
}

async function openGitLab(played: PlayedGitLab, name: string, repository: string): Promise<Stage> {
  const project = await played.addProject(`team/${name}`, repository);
  // The plays of one forge share its array of requests, so this filters by the project object
  // itself. It does so anew at each call, to see what has changed since.
  const own = () => played.mergeRequests.filter(({ target }) => target === project);
  const open = () => own().filter(({ state }) => state === "opened");
  return {
    site: played.site,
    address: `https://gitlab.com/team/${name}.git`,
    repository,
    // GitLab's "opened" becomes "open", the word that the rest of the play looks for. Other states
    // pass unchanged.
    list: () =>
      own().map(({ iid, state, sha }) => ({ number: iid, state: state.replace("opened", "open"), commit: sha })),
    async merge() {
      for (const request of open()) await played.merge(request);
    },
    close: () => open().forEach((request) => Object.assign(request, { state: "closed" })),
    async startCheck() {
      const jobs = [{ name: "unit", stage: "test", status: "running" }];
      const pipeline = await played.startPipeline(project, branch, jobs);
      return () => played.endPipeline(pipeline);
    },
    creates: /^POST .*merge_requests$/,
    merges: /^PUT .*merge$/,
    waits: /^PUT .*merge$/,
  };
}

async function openGitHub(played: PlayedGitHub, name: string, folder: string): Promise<Stage> {
  const repository = await played.addRepository(`mara/${name}`, folder);
  const own = () => played.pulls.filter((pull) => pull.repository === repository);
  const open = () => own().filter(({ state }) => state === "OPEN");
  return {
    site: played.site,
    address: `https://github.com/mara/${name}.git`,
    repository: folder,
    list: () => own().map(({ number, state, commit }) => ({ number, state: state.toLowerCase(), commit })),
    async merge() {
      for (const pull of open()) await played.merge(pull);
    },
    close: () => open().forEach((pull) => Object.assign(pull, { state: "CLOSED" })),
    async startCheck() {
      // It merges by itself only what it would not take at once.
      repository.isProtected = true;
      // The approval is there beforehand, so that under protection a missing review isn't what the
      // merge waits for.
      for (const pull of open()) played.review(pull, "ana", "APPROVED");
      const check = await played.startCheck(repository, branch, "unit");
      return async () => {
        await played.endCheck(check, "SUCCESS");
        // Protection stays until the check is over and goes then, or it would linger in the moves
        // that follow.
        repository.isProtected = false;
      };
    },
    creates: /^POST .*pulls$/,
    merges: /^PUT .*merge$/,
    waits: /EnableAutoMerge/,
  };
}

/** A person, a colleague and a forge, with an app and a host between them. Answers get lost, and the daemon ends. */
class Play {
  readonly steps: string[] = [];
  readonly #dice: ReturnType<typeof createDice>;
  readonly #stage: Stage;
  readonly #mara: Person;
  readonly #ana: Person;
  #client!: DaemonClient;
  /** What the app was told last without asking. */
  #pushed: CheckoutPrStatus | null = null;
  /**
   * One count for Mara, Ana and the agent: no two of their numbered commits touch the same file,
   * so pulls meet no conflicts in them.
   */
  #files = 0;

  private constructor(seed: number, stage: Stage, [mara, ana]: [Person, Person]) {
    this.#dice = createDice(seed);
    this.#stage = stage;
    this.#mara = mara;
    this.#ana = ana;
  }

  static async begin(seed: number, stage: Stage): Promise<Play> {
    const { repository, address } = stage;
    // The order matters: `main` has its first commit on the forge before Ana clones. The work
    // branch begins as a local commit only, so pushing it is left to the moves.
    const mara = await Person.clone(repository, `${repository}-mara`, address);
    await mara.commit("main", "menu.txt", "Soup\n");
    await mara.push("main");
    const ana = await Person.clone(repository, `${repository}-ana`, address);
    const play = new Play(seed, stage, [mara, ana]);
    await mara.commit(branch, "first.txt", "first\n");
    await play.#connect();
    await play.#client.createWorkspace({ source: { kind: "directory", path: mara.folder } });
    return play;
  }

  readonly #moves: Record<string, () => unknown> = {
    // The empty `then` drops whatever the commit gives, since `run` would write a string down as
    // the move's outcome.
    commit: () => this.#mara.commit(branch, `mara-${++this.#files}.txt`, "more\n").then(() => {}),
    sync: () => this.#sync(),
    colleaguePushes: () => this.#pushAsColleague(),
    mergeElsewhere: () => this.#stage.merge(),
    closeElsewhere: () => this.#stage.close(),
    create: () => this.#create(),
    merge: () => this.#merge(),
    mergeWhenReady: () => this.#mergeWhenReady(),
    // The old connection ends with the daemon, so the client and its subscription are made anew.
    // `#pushed` keeps its value until the new daemon tells something.
    restart: () => local.restart().then(() => this.#connect()),
  };

  async run() {
    for (let step = 0; step < STEPS; step++) {
      // Most of them make sense at that moment, and some don't.
      const likely = this.#findOpen() ? ["sync", "merge", "merge", "mergeWhenReady"] : ["commit", "sync", "create"];
      // Each of the nine moves is in the draw once, and the likely ones four times more. With an
      // open request that makes 25 entries, 9 of them "merge" and 1 "commit"; without one it makes
      // 21, 5 of them "create".
      const name = this.#dice.pick([...Object.keys(this.#moves), ...likely, ...likely, ...likely, ...likely]);
      // Written down before the move runs, so that after a failure the last name is the move that
      // failed.
      this.steps.push(name);
      const outcome = await this.#moves[name]!();
      if (typeof outcome === "string") this.steps.push(`  ${outcome}`);
      // A fault that no request has met would otherwise strike in a later move, whose notes say
      // nothing of it. The array is emptied in place because the site holds this very one.
      this.#stage.site.faults.length = 0;
      // A fault may have left the folder on the agent's branch, and the next move counts on the
      // work branch.
      await this.#mara.run("checkout", "--quiet", branch);
    }
    // `ls-remote` prints nothing when no such branch exists there: the agent's commits must not
    // have been pushed under its name, whatever happened in between.
    assert.equal(await this.#mara.run("ls-remote", "origin", other), "");
    return this.#compare();
  }

  async #connect(): Promise<void> {
    this.#client = await local.connect();
    const update = ({ type, payload }: SessionOutboundMessage & { payload?: unknown }) => {
      // A `prStatus` whose status is null is news, too: there is no request now. An update without
      // `prStatus` says nothing about it and leaves `#pushed` alone.
      const { cwd, prStatus } = payload as { cwd?: string; prStatus?: { status: CheckoutPrStatus | null } };
      if (type === "checkout_status_update" && cwd === this.#mara.folder && prStatus) this.#pushed = prStatus.status;
    };
    const events = this.#client.observeEvents(["checkout_status_update"]);
    events.subscribe({ snapshot() {}, update });
    await events.ready;
  }

  #findOpen() {
    return this.#stage.list().find(({ state }) => state === "open");
  }

  #find(number: number | undefined) {
    return this.#stage.list().find((request) => request.number === number);
  }

  /** What goes wrong on the way of the next request that changes something. */
  #spoil(on: RegExp): string {
    // Two of the six entries spoil nothing. The `before` ones change the repository while the
    // daemon's request is on its way, after the daemon has looked at it.
    const [words, fault] = this.#dice.pick<[string, Partial<PlayedFault> | undefined]>([
      ["", undefined],
      ["", undefined],
      ["its answer got lost", { isLost: true }],
      ["the forge has a fault", { answer: { status: 502, body: "Bad gateway" } }],
      ["a colleague pushes just before", { before: () => this.#pushAsColleague() }],
      ["an agent turns to its own branch", { before: () => this.#mara.commit(other, `${++this.#files}.txt`, "its\n") }],
    ]);
    if (fault) this.#stage.site.faults.push({ on, times: 1, ...fault });
    return words;
  }

  async #sync(): Promise<void> {
    // Pulling comes first, since a push is refused while the forge has commits of Ana's that are
    // missing here.
    await this.#client.checkoutPull(this.#mara.folder);
    await this.#client.checkoutPush(this.#mara.folder);
    const commit = await this.#mara.run("rev-parse", "HEAD");
    // The app shows no checks of an earlier commit, whatever the forge has said by then.
    await vi.waitFor(() => assert(this.#pushed?.state !== "open" || this.#pushed.headCommit === commit), 5000);
  }

  async #pushAsColleague(): Promise<void> {
    const ana = this.#ana;
    await ana.run("fetch", "--quiet");
    // Until the branch has been pushed there is nothing for her to build on, and the move does
    // nothing.
    if (!(await ana.run("branch", "--remotes", "--list", `origin/${branch}`))) return;
    // `-B` sets her branch to what the forge has, whatever she had before, so her new commit sits
    // on top and can be pushed without force.
    await ana.run("checkout", "--quiet", "-B", branch, `origin/${branch}`);
    await ana.commit(branch, `ana-${++this.#files}.txt`, "hers\n");
    await ana.push(branch);
  }

  async #create(): Promise<string> {
    const before = this.#findOpen();
    const spoilt = this.#spoil(this.#stage.creates);
    const wanted = { title: "Work", shown: { branch } };
    const { error, number } = await this.#client.checkoutPrCreate(this.#mara.folder, wanted);
    const open = this.#stage.list().filter(({ state }) => state === "open");
    assert(open.length < 2, "There are two.");
    // An error must leave things as they were: the request that was open before, or none. Success
    // must name the one that is open. If the forge has made number 3 and its answer got lost, an
    // error would therefore fail here unless 3 was open already.
    assert.equal(open[0]?.number, error ? before?.number : number, `It said: ${error?.message}`);
    return `${spoilt} → ${error?.message ?? "made"}`;
  }

  async #merge(): Promise<string> {
    if (this.#dice.roll(4) > 0) await this.#sync();
    // Looked up before the merge, because afterwards `#findOpen` would no longer find it.
    const number = this.#findOpen()?.number;
    const spoilt = this.#spoil(this.#stage.merges);
    const commit = await this.#mara.run("rev-parse", "HEAD");
    const method = this.#dice.pick(["merge", "squash"] as const);
    // The app names the commit it was told last, and `#check` expects just that one to be merged.
    // If a colleague pushes in between, merging her commit would fail the play; an error with the
    // request still open passes.
    const shown = { branch, commit: this.#pushed?.headCommit };
    const { error } = await this.#client.checkoutPrMerge(this.#mara.folder, { method, shown });
    this.#check(number, shown.commit ?? commit, error);
    return `${spoilt} → ${error?.message ?? "merged"}`;
  }

  async #mergeWhenReady(): Promise<string> {
    if (this.#dice.roll(4) > 0) await this.#sync();
    const number = this.#findOpen()?.number;
    // Without an open request no check is started, and the daemon is asked all the same; `#check`
    // then expects an error.
    const endCheck = number !== undefined && this.#dice.roll(2) === 0 ? await this.#stage.startCheck() : undefined;
    const commit = await this.#mara.run("rev-parse", "HEAD");
    const spoilt = this.#spoil(this.#stage.waits);
    const change = { enabled: true, method: "squash", shown: { branch } } as const;
    const { error } = await this.#client.checkoutForgeSetAutoMerge(this.#mara.folder, change);
    // The check has to end before `#check` looks, as a request that waits for it is not merged
    // until then.
    await endCheck?.();
    this.#check(number, commit, error);
    return `${spoilt}, ${endCheck ? "after a check" : "at once"} → ${error?.message ?? "merged"}`;
  }

  /** It is merged if that was said, with just what was checked out, and else it is open still. */
  #check(number: number | undefined, commit: string, error: { message: string } | null): void {
    // Without a number nothing is found. An error then passes, as nothing counts as open, while a
    // claimed success fails against the expected record.
    const request = this.#find(number);
    if (error) assert.equal(request?.state ?? "open", "open", `It said: ${error.message}`);
    else assert.deepEqual(request, { number, state: "merged", commit });
  }

  /** What the host says in the end, which the app has been told without asking, and what the forge does. */
  async #compare() {
    const cwd = this.#mara.folder;
    await this.#client.checkoutRefresh(cwd);
    // An open request goes before a later one that is closed or merged; with none open, the newest
    // counts.
    const latest = this.#findOpen() ?? this.#stage.list().at(-1);
    // Lists the commits checked out here that the request lacks. After number 1 is merged, one
    // more local commit makes this non-empty, so `truth` is null and the host must no longer show
    // number 1.
    const missing = latest && (await this.#mara.run("rev-list", "HEAD", "--not", latest.commit));
    const truth = latest?.state === "open" || missing === "" ? latest : null;
    const { status } = await this.#client.checkoutPrStatus(cwd);
    // The push may come later than the answer, so this waits until both agree.
    await vi.waitFor(() => assert.deepEqual(this.#pushed, status));
    return { host: status && `${status.number} ${status.state}`, forge: truth && `${truth.number} ${truth.state}` };
  }
}

/**
 * Made once for all plays of a forge, which is why each play opens a repository named after its
 * seed.
 */
const gitHub = new PlayedGitHub();
const gitLab = new PlayedGitLab();

describe.each([
  { program: "gh", played: gitHub, open: openGitHub.bind(undefined, gitHub) },
  { program: "glab", played: gitLab, open: openGitLab.bind(undefined, gitLab) },
] as const)("with $program", ({ program, played, open }) => {
  let folder: string;
  beforeAll(async () => {
    folder = await mkdtemp(join(tmpdir(), "ruvak-play-"));
    for (const [name, value] of Object.entries(await played.signIn(join(folder, program)))) vi.stubEnv(name, value);
  });
  afterAll(async () => {
    await played.site.close();
    await rm(folder, { recursive: true, force: true });
  });

  const seeds = Array.from({ length: PLAYS }, (_, play) => FIRST_SEED + play);
  test.skipIf(!isInstalled(program)).each(seeds)(
    "app, host and forge say the same in the end, and nothing is made or merged that nobody wanted: play %i",
    { timeout: 300_000 }, // It starts many programs, one after the other.
    async (seed) => {
      const play = await Play.begin(seed, await open(`play-${seed}`, join(folder, `${seed}.git`)));
      // The moves become the message and the real error its cause. The seed in the test's name
      // rolls the same dice again when given as FORGE_SEED.
      const { host, forge } = await play.run().catch((error: unknown) => {
        throw new Error(play.steps.join("\n"), { cause: error });
      });
      expect(host, `After this:\n${play.steps.join("\n")}`).toBe(forge);
    },
  );
});
