import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import type { DaemonClient } from "../../../src/client/daemon-client.ts";
import type { SessionOutboundMessage } from "../../../src/protocol/session-messages.ts";
import { createDice } from "../../../tests/fakes/dice.ts";
import { isInstalled } from "../../../tests/forges/is-installed.ts";
import { Person } from "../../../tests/forges/person.ts";
import { describePipelineStatus, PlayedGitLab, type PlayedProject } from "../../../tests/forges/played-gitlab.ts";
import type { PlayedFault } from "../../../tests/forges/played-site.ts";
import { prepareLocalDaemon } from "../../../tests/local-daemon.ts";

const PLAYS = Number(process.env["FORGE_PLAYS"] ?? 1);
const FIRST_SEED = Number(process.env["FORGE_SEED"] ?? 1);
const STEPS = 12;

const local = prepareLocalDaemon();
const branch = "work";

/** A person, a colleague and a forge, with an app and a host between them. Answers get lost, and the daemon ends. */
class Play {
  readonly steps: string[] = [];
  readonly #dice: ReturnType<typeof createDice>;
  readonly #gitlab: PlayedGitLab;
  readonly #project: PlayedProject;
  readonly #mara: Person;
  readonly #ana: Person;
  #client: DaemonClient;
  /** What the app was told last without asking. */
  #pushed: unknown;
  #files = 0;

  private constructor(seed: number, gitlab: PlayedGitLab, project: PlayedProject, people: [Person, Person]) {
    this.#dice = createDice(seed);
    this.#gitlab = gitlab;
    this.#project = project;
    [this.#mara, this.#ana] = people;
    this.#client = undefined!;
  }

  static async begin(seed: number, gitlab: PlayedGitLab, folder: string): Promise<Play> {
    const project = await gitlab.addProject(`team/play-${seed}`, join(folder, `${seed}.git`));
    const address = `https://gitlab.com/${project.path}.git`;
    const mara = await Person.clone(project.folder, join(folder, `${seed}/mara`), address);
    await mara.commit("main", "menu.txt", "Soup\n");
    await mara.push("main");
    const play = new Play(seed, gitlab, project, [
      mara,
      await Person.clone(project.folder, join(folder, `${seed}/ana`), address),
    ]);
    await mara.commit(branch, "first.txt", "first\n");
    await play.#connect();
    await play.#client.createWorkspace({ source: { kind: "directory", path: mara.folder } });
    return play;
  }

  async #connect(): Promise<void> {
    this.#client = await local.connect();
    const update = ({ type, payload }: SessionOutboundMessage & { payload?: unknown }) => {
      const { cwd, prStatus } = payload as { cwd?: string; prStatus?: { status: unknown } };
      if (type === "checkout_status_update" && cwd === this.#mara.folder && prStatus) this.#pushed = prStatus.status;
    };
    const events = this.#client.observeEvents(["checkout_status_update"]);
    events.subscribe({ snapshot() {}, update });
    await events.ready;
  }

  get #requests() {
    return this.#gitlab.mergeRequests.filter(({ target }) => target === this.#project);
  }

  get #open() {
    return this.#requests.filter(({ state }) => state === "opened");
  }

  async #tip(person = this.#mara): Promise<string> {
    return person.run("rev-parse", "HEAD");
  }

  readonly #moves: Record<string, () => unknown> = {
    commit: () => this.#mara.commit(branch, `mara-${++this.#files}.txt`, "more\n"),
    sync: async () => {
      await this.#client.checkoutPull(this.#mara.folder);
      await this.#client.checkoutPush(this.#mara.folder);
    },
    colleaguePushes: () => this.#pushAsColleague(),
    mergeElsewhere: async () => {
      for (const request of this.#open) await this.#gitlab.merge(request);
    },
    closeElsewhere: () => void this.#open.forEach((request) => Object.assign(request, { state: "closed" })),
    create: () => this.#create(),
    merge: () => this.#merge(),
    mergeWhenReady: () => this.#mergeWhenReady(),
    restart: async () => {
      await local.restart();
      await this.#connect();
    },
  };

  /** What goes wrong on the way of the next request that changes something. */
  #spoil(on: RegExp): string {
    const fault = this.#dice.pick<[string, Partial<PlayedFault> | undefined]>([
      ["", undefined],
      ["", undefined],
      ["its answer got lost", { isLost: true }],
      ["the forge has a fault", { answer: { status: 502, body: "Bad gateway" } }],
      ["a colleague pushes just before", { before: () => this.#pushAsColleague() }],
    ]);
    if (fault[1]) this.#gitlab.site.faults.push({ on, times: 1, ...fault[1] });
    return fault[0];
  }

  async #pushAsColleague(): Promise<void> {
    const ana = this.#ana;
    await ana.run("fetch", "--quiet");
    if (!(await ana.run("branch", "--remotes", "--list", `origin/${branch}`))) return;
    await ana.run("checkout", "--quiet", "-B", branch, `origin/${branch}`);
    await ana.commit(branch, `ana-${++this.#files}.txt`, "hers\n");
    await ana.push(branch);
  }

  async #create(): Promise<string> {
    const before = this.#open.length;
    const spoilt = this.#spoil(/^POST .*merge_requests$/);
    const { error, number } = await this.#client.checkoutPrCreate(this.#mara.folder, { title: "Work" });
    expect(this.#open.length, "never two").toBeLessThan(2);
    if (error) expect(this.#open.length, `none was made: ${error.message}`).toBe(before);
    else expect(this.#open.map(({ iid }) => iid)).toEqual([number]);
    return `${spoilt} → ${error?.message ?? "made"}`;
  }

  async #merge(): Promise<string> {
    const [request] = this.#open;
    const spoilt = this.#spoil(/^PUT .*merge$/);
    const tip = await this.#tip();
    const method = this.#dice.pick(["merge", "squash"] as const);
    const { error } = await this.#client.checkoutPrMerge(this.#mara.folder, { method });
    if (error) expect(request?.state ?? "opened", `it was not merged: ${error.message}`).toBe("opened");
    else expect(request, "just what was checked out").toMatchObject({ state: "merged", sha: tip });
    return `${spoilt} → ${error?.message ?? "merged"}`;
  }

  async #mergeWhenReady(): Promise<string> {
    const [request] = this.#open;
    const jobs = [{ name: "unit", stage: "test", status: "running" }];
    const hasPipeline = request && this.#dice.roll(2) === 0;
    const pipeline = hasPipeline && (await this.#gitlab.startPipeline(this.#project, branch, jobs));
    const tip = await this.#tip();
    const change = { enabled: true, method: "squash" } as const;
    const { error } = await this.#client.checkoutForgeSetAutoMerge(this.#mara.folder, change);
    if (pipeline) await this.#gitlab.endPipeline(pipeline);
    if (!error) expect(request, "what was checked out").toMatchObject({ state: "merged", sha: tip });
    else expect(request?.state ?? "opened", error.message).toBe("opened");
    return `${pipeline ? describePipelineStatus(pipeline) : "no pipeline"} → ${error?.message ?? "merged"}`;
  }

  async run(): Promise<void> {
    for (let step = 0; step < STEPS; step++) {
      // Most of them make sense at that moment, and some don't.
      const likely =
        this.#open.length > 0 ? ["sync", "merge", "merge", "mergeWhenReady"] : ["commit", "sync", "create"];
      const name = this.#dice.pick([...Object.keys(this.#moves), ...likely, ...likely]);
      this.steps.push(name);
      const outcome = await this.#moves[name]!();
      if (typeof outcome === "string") this.steps.push(`  ${outcome}`);
      this.#gitlab.site.faults.length = 0;
    }
    if (process.env["SAY"]) console.log(this.steps.join("\n")); // SAY
    await this.#compare();
  }

  /** App, host and forge say the same. */
  async #compare(): Promise<void> {
    const cwd = this.#mara.folder;
    await this.#client.checkoutRefresh(cwd);
    const latest = this.#open[0] ?? this.#requests.at(-1);
    const missing = latest && (await this.#mara.run("rev-list", "HEAD", "--not", latest.sha));
    const isOwn = latest && (latest.state === "opened" || missing === "");
    const truth = isOwn ? { number: latest.iid, state: latest.state.replace("opened", "open") } : null;
    const { status, error } = await this.#client.checkoutPrStatus(cwd);
    expect({ error, status: status && { number: status.number, state: status.state } }).toEqual({
      error: null,
      status: truth,
    });
    await vi.waitFor(() => expect(this.#pushed ?? null).toEqual(status));
  }
}

describe.skipIf(!isInstalled("glab"))("GitLab", () => {
  let folder: string;
  let gitlab: PlayedGitLab;
  beforeAll(async () => {
    folder = await mkdtemp(join(tmpdir(), "ruvak-play-"));
    gitlab = new PlayedGitLab();
    for (const [name, value] of Object.entries(await gitlab.signIn(join(folder, "glab")))) vi.stubEnv(name, value);
  });
  afterAll(async () => {
    await gitlab.site.close();
    await rm(folder, { recursive: true, force: true });
  });

  test("whatever happens, app, host and forge say the same in the end, and nothing is made or merged twice", async () => {
    for (let seed = FIRST_SEED; seed < FIRST_SEED + PLAYS; seed++) {
      const play = await Play.begin(seed, gitlab, folder); // SAY
      await play.run().catch((error: unknown) => {
        throw new Error(`Play ${seed}:\n${play.steps.join("\n")}`, { cause: error });
      });
    }
  });
});
