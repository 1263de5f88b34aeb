import { join } from "node:path";
import { dequal } from "dequal";
import { z } from "zod";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { Listeners } from "../../../src/base/listeners.ts";
import { CheckoutErrorSchema, CheckoutPrStatusSchema } from "../../../src/protocol/checkout-records.ts";
import type {
  CheckoutCheckDetails,
  ForgeSearchItem,
  PullRequestTimelineError,
  PullRequestTimelineItem,
} from "../../../src/protocol/pull-request-messages.ts";
import { refuseOther } from "../checkouts/branches.ts";
import { CheckoutActionError } from "../checkouts/checkout-error.ts";
import type { Checkouts } from "../checkouts/checkouts.ts";
import { findRemoteUrl, type CheckoutSummary } from "../checkouts/read-checkout.ts";
import { JsonFile } from "../json-file.ts";
import { fetchRequest, findHeadName, findRequestNumber, hadAll } from "./choose-request.ts";
import { ForgeError } from "./forge-error.ts";
import { forgetOldChecks } from "./forget-checks.ts";
import type { ForgeAccess, ForgeConnection, ForgeModule, ForgeSearch, RequestDetails } from "./forge-module.ts";
import { openForgeModules } from "./forge-modules.ts";
import { ForgeSites, type ForgeHome } from "./forge-sites.ts";
import { longestInterest, RepositoryRequests, type Freshness } from "./repository-requests.ts";
import { steadyTime } from "./steady-time.ts";

const AnswerSchema = z.object({
  authState: z.enum(["authenticated", "unauthenticated", "cli_missing", "no_remote", "error"]),
  /** False asks people to install or to sign in; with it true, clients show the error. */
  githubFeaturesEnabled: z.boolean(),
  forge: z.string(),
  /** Null when the branch has no request. What was known of it stays while the forge can't be asked. */
  status: CheckoutPrStatusSchema.nullable(),
  error: CheckoutErrorSchema.nullable(),
});
/** What the forge says of a folder's branch. */
export type ForgeAnswer = z.infer<typeof AnswerSchema>;

const KnownSchema = z.object({
  /** The remote and the branch that were asked about. */
  subject: z.string(),
  answer: AnswerSchema,
  /** What was checked out then, if the request is merged and had all of it. */
  mergedCommit: z.string().optional(),
});
type Known = z.infer<typeof KnownSchema> & { turn: number };
/** What has come of asking: nothing is known of the request where the forge could not be asked. */
type Look = Omit<ForgeAnswer, "status"> & { request?: RequestDetails | null };
const FileSchema = z.record(z.string(), KnownSchema);

interface Search extends Partial<Omit<ForgeSearch, "text">> {
  query: string;
}
interface SearchAnswer extends Pick<ForgeAnswer, "authState"> {
  items: ForgeSearchItem[];
  /** Why nothing could be looked for. */
  error: string | null;
}

type KnownCheckouts = Pick<Checkouts, "get" | "read" | "refresh">;

/** The forge is asked now. */
export const asIsNow: Freshness = { list: 0, changing: 0 };
/** Only what nothing is known of is asked. */
export const asKnown: Freshness = { list: Infinity, changing: Infinity };
/** For somebody who has just turned to a folder. */
const recent: Freshness = { list: 30_000, changing: 10_000 };

const noRemote: Look = {
  authState: "no_remote",
  githubFeaturesEnabled: false,
  forge: "github",
  request: null,
  error: null,
};

export interface ForChange {
  checkout: CheckoutSummary;
  forge: ForgeConnection;
  /** That of the remote. The request can be in another. */
  project: string;
  request: RequestDetails | undefined;
  /** Asks for that branch's request again, whatever is checked out by now. */
  findRequest: () => Promise<RequestDetails | undefined>;
}

/** Asks the forges on which the repositories are at home. Whatever it says of them, they have said. */
export class Forge {
  /** Tells in which folder something is different from what was known. */
  readonly changes = new Listeners<string>();
  readonly #checkouts: KnownCheckouts;
  readonly #sites: ForgeSites;
  readonly #file: JsonFile<typeof FileSchema>;
  readonly #known = new Map<string, Known>();
  /** By the site and the repository's path. */
  readonly #repositories = new Map<string, RepositoryRequests>();
  /** Those that somebody wants to know about, and since when nobody has asked again. */
  readonly #folders = new Map<string, { repository: RepositoryRequests; askedAt: number }>();
  #lastTurn = 0;

  /** Takes up what was known before the daemon's last end. */
  static async open(home: string, checkouts: KnownCheckouts): Promise<Forge> {
    const forge = new Forge(home, checkouts);
    const known = Object.entries((await forge.#file.readIfSound()) ?? {});
    for (const [cwd, each] of known) forge.#known.set(cwd, { ...each, turn: 0 });
    return forge;
  }

  private constructor(home: string, checkouts: KnownCheckouts) {
    this.#checkouts = checkouts;
    this.#sites = new ForgeSites(openForgeModules(home));
    this.#file = new JsonFile(join(home, "forge-answers.json"), FileSchema);
  }

  /** Has this module answer for one remote, and for no other. */
  reserve(remoteUrl: string, module: ForgeModule): void {
    this.#sites.reserve(remoteUrl, module);
  }

  /** As it was at the last look. */
  get(cwd: string): ForgeAnswer | undefined {
    return this.#known.get(cwd)?.answer;
  }

  /** Whether all that is in a folder is in another branch of the remote by now, though perhaps in other commits. */
  isMerged(cwd: string, commit: string | null): boolean {
    return commit !== null && this.#known.get(cwd)?.mergedCommit === commit;
  }

  /** What the forge says of the branch that is checked out. Never fails: why it can't be asked is an answer too. */
  async read(cwd: string, freshness = recent): Promise<ForgeAnswer> {
    const turn = ++this.#lastTurn;
    const checkout = this.#checkouts.get(cwd) ?? (await this.#checkouts.read(cwd).catch(() => undefined));
    if (freshness.list === 0) this.#sites.forgetAccess(checkout?.remoteUrl ?? null);
    const subject = JSON.stringify([checkout?.remoteUrl, checkout?.branch]);
    const before = this.#known.get(cwd);
    const known = before?.subject === subject ? before : undefined;
    const { request, ...found } = await this.#look(cwd, checkout, freshness);
    // What the forge says can be older than the latest push, too.
    const told = request && { ...request.status, headCommit: request.found.headCommit };
    const status = told === undefined ? (known?.answer.status ?? null) : told;
    const answer = { ...found, status: await forgetOldChecks(cwd, checkout, status) };
    const now = this.#known.get(cwd);
    // Somebody who asked later was faster, and may have got to hear less.
    if (now && now.turn > turn) return this.read(cwd, asKnown);
    const commit = (answer.status?.isMerged && checkout?.commit) || undefined;
    const mergedCommit = answer.authState === "authenticated" ? commit : known?.mergedCommit;
    const next = { subject, answer, ...(mergedCommit && { mergedCommit }) };
    this.#known.set(cwd, { ...next, turn });
    if (now && dequal({ ...now, turn }, { ...next, turn })) return answer;
    this.#write();
    this.changes.call(cwd);
    return answer;
  }

  /** By number, or by words. Without a query, the latest. */
  async search(cwd: string, wanted: Search): Promise<SearchAnswer> {
    const nothing = { items: [], error: null };
    try {
      const home = await this.#sites.find(await findRemoteUrl(cwd));
      if (!home) return { ...nothing, authState: "no_remote" };
      if (home.access !== "authenticated") return { ...nothing, authState: home.access };
      return { authState: home.access, items: await search(home, wanted), error: null };
    } catch (error) {
      return { authState: findAuthState(error), items: [], error: toErrorMessage(error) };
    }
  }

  /** The ref under which the remote has the commits of a request, wherever they come from. */
  async findRequestRef(cwd: string, number: number): Promise<string> {
    return (await this.#findRepository(cwd, undefined)).forge.requestRef(number);
  }

  /** Of a request of this folder's remote, or of its branch. */
  async readTimeline(
    cwd: string,
    number: number,
  ): Promise<{ items: PullRequestTimelineItem[]; truncated: boolean; error: PullRequestTimelineError | null }> {
    try {
      const { forge, project } = await this.#findRepository(cwd, number);
      return { ...(await forge.readTimeline({ project, number })), error: null };
    } catch (error) {
      const kind = error instanceof ForgeError ? error.kind : undefined;
      const known = kind === "forbidden" ? kind : kind === "notFound" ? "not_found" : "unknown";
      return { items: [], truncated: false, error: { kind: known, message: toErrorMessage(error) } };
    }
  }

  async readCheckDetails(
    cwd: string,
    run: {
      checkRunId?: number | undefined;
      workflowRunId?: number | undefined;
      changeRequestNumber?: number | undefined;
    },
  ): Promise<CheckoutCheckDetails> {
    const { forge, project } = await this.#findRepository(cwd, run.changeRequestNumber);
    const details = await forge.readCheckDetails(project, run);
    const { pipeline } = details;
    const facts = this.get(cwd)?.status?.forgeSpecific as { pipelineStatus?: string } | undefined;
    // The status is older, and clients look at a pipeline for as long as it says that one is at work.
    if (pipeline && facts?.pipelineStatus !== (pipeline.rawStatus ?? pipeline.status)) void this.read(cwd, asIsNow);
    return details;
  }

  /**
   * Everything that a change needs: the repository, what is checked out, and the request of that branch as it is now. Fails
   * with words for people where the forge can't be asked, or where another branch than this one is checked out.
   */
  async findForChange(cwd: string, branch: string | null): Promise<ForChange> {
    const checkout = await this.#checkouts.read(cwd);
    if (checkout && checkout.branch !== branch) throw refuseOther(checkout.branch);
    const home = await this.#sites.find(checkout?.remoteUrl ?? null);
    if (!checkout || home?.access !== "authenticated") throw refuseAccess(home);
    const repository = this.#findRequests(home);
    const findRequest = () => findOwnRequest(cwd, checkout, repository, asIsNow);
    return { checkout, forge: home.forge, project: home.project, request: await findRequest(), findRequest };
  }

  async #look(cwd: string, checkout: CheckoutSummary | undefined, freshness: Freshness): Promise<Look> {
    let forge = "github";
    try {
      const home = await this.#sites.find(checkout?.remoteUrl ?? null);
      if (!home || !checkout) {
        this.#folders.delete(cwd);
        return noRemote;
      }
      forge = home.site.forge;
      if (home.access !== "authenticated") return describeAccess(home.access, forge);
      const repository = this.#findRequests(home);
      const isNews = freshness === asKnown;
      const askedAt = (isNews && this.#folders.get(cwd)?.askedAt) || steadyTime();
      this.#folders.set(cwd, { repository, askedAt });
      const request = await findOwnRequest(cwd, checkout, repository, freshness);
      if (request && findRequestNumber(checkout) !== undefined) await this.#fetchNews(cwd, request, repository);
      return { ...describeAccess("authenticated", forge), request: request ?? null };
    } catch (error) {
      const authState = findAuthState(error);
      if (authState !== "error") return describeAccess(authState, forge);
      if (!(error instanceof ForgeError)) console.warn("[Forge]", error);
      const code = error instanceof ForgeError && error.kind === "forbidden" ? "NOT_ALLOWED" : "UNKNOWN";
      const githubFeaturesEnabled = true; // Else clients would say that it isn't connected.
      return { authState, githubFeaturesEnabled, forge, error: { code, message: toErrorMessage(error) } };
    }
  }

  async #fetchNews(cwd: string, { found }: RequestDetails, { forge }: RepositoryRequests): Promise<void> {
    if (await fetchRequest(cwd, found, forge.requestRef(found.number))) void this.#checkouts.refresh(cwd);
  }

  #findRequests({ site, project, forge }: ForgeHome): RepositoryRequests {
    const key = `${site.url}/${project}`;
    const known = this.#repositories.get(key);
    if (known?.forge === forge) return known;
    const repository: RepositoryRequests = new RepositoryRequests(forge, project, () => this.#spread(repository));
    this.#repositories.set(key, repository);
    return repository;
  }

  /** One answer is news for all checkouts of a repository. */
  #spread(repository: RepositoryRequests): void {
    for (const [cwd, folder] of this.#folders) {
      if (steadyTime() - folder.askedAt > longestInterest) this.#folders.delete(cwd);
      else if (folder.repository === repository) void this.read(cwd, asKnown);
    }
  }

  /** The repository that has a request with this number: that of the branch's own one, or else the remote's. */
  async #findRepository(cwd: string, number: number | undefined): Promise<ForgeHome> {
    const home = await this.#sites.find(await findRemoteUrl(cwd));
    if (home?.access !== "authenticated") throw refuseAccess(home);
    const status = this.get(cwd)?.status;
    const isOwn = status?.projectPath && (number === undefined || status.number === number);
    return isOwn ? { ...home, project: status.projectPath! } : home;
  }

  /** Resolves when the disk has what is known. A forge that is being asked may answer later. */
  close(): Promise<void> {
    return this.#file.close();
  }

  #write(): void {
    const known = [...this.#known].filter(([cwd]) => this.#checkouts.get(cwd));
    const records = known.map(([cwd, { turn: _turn, ...each }]) => [cwd, each]);
    this.#file
      .write(Object.fromEntries(records))
      .catch((error: unknown) => console.warn(`[Forge] ${toErrorMessage(error)}`));
  }
}

async function search(
  { forge, project }: ForgeHome,
  { query, limit = 20, kinds = ["issue", "change_request"] }: Search,
): Promise<ForgeSearchItem[]> {
  const text = query.trim().replace(/^[#!]/, "");
  const [number, ...words] = text.split(/\s+/);
  const numbered = /^\d+$/.test(number ?? "") ? await forge.findByNumber(project, Number(number), kinds) : [];
  // "#12" is no word to look for.
  const isNumberAlone = words.length === 0 && /^\d+$/.test(text);
  if (isNumberAlone && (numbered.length > 0 || text !== query.trim())) return numbered;
  const isNew = (item: ForgeSearchItem) =>
    !numbered.some((other) => other.kind === item.kind && other.number === item.number);
  const found = await forge.search(project, { text, limit, kinds });
  return [...numbered, ...found.filter(isNew)].slice(0, limit);
}

async function findOwnRequest(
  cwd: string,
  checkout: CheckoutSummary,
  repository: RepositoryRequests,
  freshness: Freshness,
): Promise<RequestDetails | undefined> {
  const isOwn = async ({ found }: Pick<RequestDetails, "found">) =>
    found.state === "open" ||
    (await hadAll(cwd, checkout.commit, found, repository.forge.requestRef(found.number)).catch(() => false));
  const number = findRequestNumber(checkout);
  if (number !== undefined) {
    const details = await repository.describeNumber(number, freshness);
    return (await isOwn(details)) ? details : undefined;
  }
  const branch = findHeadName(checkout);
  const requests = branch ? await repository.find(branch, freshness) : [];
  const found = requests.find(({ state }) => state === "open") ?? requests[0];
  return found && (await isOwn({ found })) ? repository.describe(found, freshness) : undefined;
}

const describeAccess = (authState: ForgeAccess, forge: string): Look => ({
  authState,
  githubFeaturesEnabled: authState === "authenticated",
  forge,
  error: null,
});

function findAuthState(error: unknown): "cli_missing" | "unauthenticated" | "error" {
  const kind = error instanceof ForgeError ? error.kind : undefined;
  return kind === "missing" ? "cli_missing" : kind === "signedOut" ? "unauthenticated" : "error";
}

function refuseAccess(home: ForgeHome | undefined): CheckoutActionError {
  const words = !home
    ? "This repository has no remote on a forge that this host knows."
    : home.access === "cli_missing"
      ? `This host lacks the program by which it asks ${home.site.host}.`
      : `Nobody is signed in to ${home.site.host} on this host.`;
  return new CheckoutActionError("NOT_ALLOWED", words);
}
