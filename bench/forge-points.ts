/*
 * Plays an hour of pushes in 50 workspaces on a mocked clock and adds up the points of the queries
 * that the forge watch sends. One map of branches is the state behind it all: the checkouts
 * describe it, the counted program answers from it, and each push replaces an entry and announces
 * the change. At the end the watch must have heard how the checks came out, so asking too little
 * cannot pass for thrift.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { mock } from "node:test";
import { Listeners } from "../src/base/listeners.ts";
import type { CheckoutSummary } from "../daemon/world/checkouts/read-checkout.ts";
import type { ForgeCall, ForgeReply } from "../daemon/world/forge/forge-program.ts";
import { ForgeProgram } from "../daemon/world/forge/forge-program.ts";
import { ForgeWatch } from "../daemon/world/forge/forge-watch.ts";
import { Forge } from "../daemon/world/forge/forge.ts";
import { GitHub } from "../daemon/world/forge/github/github.ts";
import { countPoints } from "../tests/forges/count-points.ts";
import type { Row } from "./row.ts";

const REPOSITORIES = 10;
const WORKSPACES = 5;
const minute = 60_000;
const hour = 60 * minute;
/** How long after a push its checks begin, and when they are over. */
const checksBegin = minute / 2;
/**
 * Counted from the push, not from the beginning of the checks.
 */
const checksTake = 10 * minute;

interface Branch {
  name: string;
  commit: number;
  pushedAt: number;
}

/**
 * Commit 2 becomes 39 zeros and a 2, as long as a SHA-1 in hex.
 */
const describeCommit = ({ commit }: Branch) => `${commit}`.padStart(40, "0");

/** Has a pull request for each branch, and counts what it is asked. */
class CountedProgram extends ForgeProgram {
  points = 0;
  readonly #branches: ReadonlyMap<string, Branch>;

  constructor(branches: ReadonlyMap<string, Branch>) {
    const ways = { buildCommand: () => ["gh"] as const, buildEnvironment: () => ({}) };
    super(ways, { forge: "github", host: "github.com", url: "https://github.com" }, tmpdir());
    this.#branches = branches;
  }

  /**
   * Answers out of the map instead of asking GitHub, after adding the query's points.
   */
  override async ask({ body }: ForgeCall): Promise<ForgeReply> {
    const { query, variables } = body as { query: string; variables: Record<string, string | number> };
    this.points += countPoints(query);
    // The numbers at the end of the variables tell which places a query asks about: b0 and b1 give
    // "0" and "1", while name0 is passed over.
    const places = Object.keys(variables).flatMap((key) => /^(?:b|number)(\d+)$/.exec(key)?.[1] ?? []);
    // A query for branches concerns one repository with a list for each place. The other kind has
    // a repository of its own for each place, under r0, r1 and so on.
    const data = query.includes("BranchPullRequests")
      ? { repository: this.#listBranches(variables, places) }
      : Object.fromEntries(places.map((n) => [`r${n}`, this.#describeRequest(variables, n)]));
    return { status: 200, headers: new Map(), text: JSON.stringify({ data }) };
  }

  #listBranches(variables: Record<string, string | number>, places: readonly string[]) {
    const lists = places.map((n) => {
      const branch = this.#branches.get(`${variables["name"]}/${variables[`b${n}`]}`);
      // An unknown branch gets an empty list, not an error.
      const nodes = branch ? [describePull(`${variables["name"]}`, branch)] : [];
      return [`b${n}`, { pageInfo: { hasNextPage: false }, nodes }];
    });
    return { nameWithOwner: `mara/${variables["name"]}`, parent: null, ...Object.fromEntries(lists) };
  }

  #describeRequest(variables: Record<string, string | number>, n: string) {
    const name = `${variables[`name${n}`]}`;
    const allowed = { autoMergeAllowed: true, mergeCommitAllowed: true, squashMergeAllowed: true };
    // A pull request has the same number as its branch has for a name, so the number finds the
    // entry. It must be in the map, since describePull reads it at once.
    const pullRequest = describePull(name, this.#branches.get(`${name}/${variables[`number${n}`]}`)!);
    return { nameWithOwner: `mara/${name}`, ...allowed, rebaseMergeAllowed: true, pullRequest };
  }
}

/**
 * The state of the checks follows from the age of the push alone. After 20 seconds there are none
 * yet, after five minutes they are pending, and from ten minutes on they have succeeded.
 */
function describePull(repository: string, branch: Branch) {
  const age = Date.now() - branch.pushedAt;
  const contexts = { pageInfo: { hasNextPage: false, endCursor: null }, nodes: [] };
  return {
    number: Number(branch.name),
    url: `https://github.com/mara/${repository}/pull/${branch.name}`,
    title: "Work",
    state: "OPEN",
    isDraft: false,
    updatedAt: new Date(branch.pushedAt).toISOString(),
    baseRefName: "main",
    headRefName: branch.name,
    headRefOid: describeCommit(branch),
    headRepository: { nameWithOwner: `mara/${repository}` },
    reviewDecision: null,
    mergeable: "MERGEABLE",
    mergeStateStatus: "BLOCKED",
    statusCheckRollup: age < checksBegin ? null : { state: age < checksTake ? "PENDING" : "SUCCESS", contexts },
    autoMergeRequest: null,
    viewerCanEnableAutoMerge: true,
    viewerCanDisableAutoMerge: false,
    viewerCanMergeAsAdmin: false,
    viewerCanUpdateBranch: true,
  };
}

/** An hour with a client: agents push in every workspace, checks run after that, and somebody looks at one of them. */
export async function forgePoints(): Promise<Row[]> {
  // The clock starts at one hour, so the first commits, pushed at 0, have long finished their
  // checks. setImmediate stays real, which settle relies on.
  mock.timers.enable({ apis: ["Date", "setInterval", "setTimeout"], now: hour });
  const clock = mock.method(performance, "now", () => Date.now()); // No kind of the timers.
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  try {
    const branches = new Map<string, Branch>();
    const checkouts = {
      changes: new Listeners<string>(),
      get: describeCheckout,
      read: async (cwd: string) => describeCheckout(cwd),
      refresh: async () => {},
    };
    // Reads the map anew on each call, so a push shows as soon as its entry is replaced.
    function describeCheckout(cwd: string): CheckoutSummary {
      const branch = branches.get(cwd)!;
      const nothing = {
        diffStat: null,
        main: null,
        aheadBehind: null,
        upstream: null,
        followed: null,
        unpushed: 0,
        behindOfOrigin: 0,
      };
      const remoteUrl = `https://github.com/mara/${cwd.split("/")[0]}.git`;
      const place = { worktreeRoot: cwd, mainRoot: cwd, remoteUrl, base: "main", isDirty: true, aheadOfOrigin: 0 };
      return { ...nothing, ...place, branch: branch.name, commit: describeCommit(branch) };
    }
    for (let repository = 0; repository < REPOSITORIES; repository += 1) {
      for (let name = 1; name <= WORKSPACES; name += 1) {
        // The keys look like "supper-0/1" and serve both as folder and as repository with branch.
        branches.set(`supper-${repository}/${name}`, { name: `${name}`, commit: 1, pushedAt: 0 });
      }
    }
    const program = new CountedProgram(branches);
    const forge = await Forge.open(home, checkouts);
    const module = {
      forges: ["github"] as const,
      findAccess: async () => "authenticated" as const,
      // All connections share one program, so the points come together in one sum.
      connect: () => new GitHub(program),
    };
    const folders = [...branches.keys()];
    for (const cwd of folders) forge.reserve(describeCheckout(cwd).remoteUrl!, module);
    const watch = new ForgeWatch({ folders: () => folders, checkouts, forge, presence: { isAt: () => true } });
    const client = {};
    watch.visit(client, folders[0]!);
    const stop = watch.follow(client);
    const step = 5000;
    for (let time = 0; time < hour; time += step) {
      // Answers under way have to arrive before time moves on, or they would seem to have taken a
      // whole step.
      await settle();
      mock.timers.tick(step);
      folders.forEach((cwd, index) => {
        // Pushes are spread evenly, 72 seconds apart: the first is due at 36 seconds, the last at
        // 59.4 minutes.
        const due = ((index + 0.5) * hour) / folders.length;
        // Each folder's due time falls into exactly one step. The first, at 36,000 ms, is pushed
        // in the step from 35,000 to 40,000.
        if (time > due || time + step <= due) return;
        const { name, commit } = branches.get(cwd)!;
        branches.set(cwd, { name, commit: commit + 1, pushedAt: Date.now() });
        checkouts.changes.call(cwd);
      });
    }
    stop();
    await forge.close();
    // The last ten folders are pushed from 48.6 minutes on, so their checks end just before the
    // hour is over or after it. The one before them is pushed at 47.4 and done at 57.4, which
    // leaves time to hear of it.
    const missed = folders.slice(0, -10).filter((cwd) => forge.get(cwd)?.status?.checksStatus !== "success");
    if (missed.length > 0) throw new Error(`Nobody has heard what the checks of ${missed.join(", ")} have come to.`);
    return [
      { name: "GitHub's points for 50 workspaces of 10 repositories in an hour", figure: program.points, bound: 500 },
    ];
  } finally {
    // Real time has to come back even after a failure, or whatever runs next in this process would
    // stand still.
    clock.mock.restore();
    mock.timers.reset();
    await rm(home, { recursive: true });
  }
}

/** Until nothing that was begun waits for anything but time. What is asked together is gathered for a moment. */
async function settle(): Promise<void> {
  // The turns let chains of promises run on, and the tick of 20 ms sets off short timers, which
  // may begin new chains. Four rounds move the mocked clock by 80 ms.
  for (let round = 0; round < 4; round += 1) {
    for (let turn = 0; turn < 20; turn += 1) await new Promise((resolve) => setImmediate(resolve));
    mock.timers.tick(20);
  }
}
