/*
 * Speaks to one Gitea server through a `ForgeProgram` and turns its answers into the shapes shared
 * by all forges. Answers are parsed by a schema first, then go through the small describing
 * methods, so a found request looks the same whether it came from a list or was read by number.
 * Two caches are the only state kept between calls: one spares `findRequests` a repository read,
 * the other spares finished requests a ref read. What this connection can't do is answered with a
 * `ForgeError`, not with an empty result.
 */
import type { z } from "zod";
import { LRUCache } from "../../../../src/base/lru-cache.ts";
import type {
  CheckoutCheckDetails,
  ForgeSearchItem,
  PullRequestTimelineItem,
} from "../../../../src/protocol/pull-request-messages.ts";
import { recordList } from "../../../../src/protocol/record-list.ts";
import { findIfThere, ForgeError } from "../forge-error.ts";
import type {
  ForgeConnection,
  ForgeSearch,
  FoundRequest,
  NewRequest,
  ProjectDetails,
  RequestDetails,
  RequestPlace,
  WantedMerge,
} from "../forge-module.ts";
import type { ForgeProgram } from "../forge-program.ts";
import { nameStrangersBranch } from "../strangers-branch.ts";
import { describeConversation } from "./describe-conversation.ts";
import { describePull, describeState, findBranch } from "./describe-pull.ts";
import {
  CombinedStatusSchema,
  CommentSchema,
  IssueSchema,
  PullSchema,
  ReferenceSchema,
  RepositorySchema,
  ReviewCommentSchema,
  ReviewSchema,
  type CombinedStatus,
  type Issue,
  type Pull,
} from "./gitea-records.ts";

/**
 * Each part is encoded by itself so that the slash between owner and name stays a slash: "owner/my
 * tool" becomes "repos/owner/my%20tool".
 */
const toPath = (project: string) => `repos/${project.split("/").map(encodeURIComponent).join("/")}`;

/**
 * `#readPages` also takes a page shorter than this for the last one, if the server gives no total.
 */
const pageSize = 50;

/** One site that speaks Gitea's language. */
export class Gitea implements ForgeConnection {
  readonly #program: ForgeProgram;
  /**
   * Keyed by the name that was asked for. `findRequests` takes what is here without asking again,
   * while `readProject` asks each time and replaces the entry.
   */
  readonly #projects = new LRUCache<string, ProjectDetails>(500);
  /** The last commits of requests that are over, by their ref and the time of their last change. */
  readonly #lastCommits = new LRUCache<string, string>(500);

  constructor(program: ForgeProgram) {
    this.#program = program;
  }

  /**
   * The same ref that `#findLastCommit` looks up, here with its "refs/" in front.
   */
  requestRef(number: number): string {
    return `refs/pull/${number}/head`;
  }

  async readProject(project: string): Promise<ProjectDetails> {
    const { full_name, parent, default_branch } = await this.#program.read(RepositorySchema, toPath(project));
    const details = { project: full_name, parent: parent?.full_name ?? null, defaultBranch: default_branch ?? "" };
    // The key is the asked name and not `full_name`, since the next caller will ask by the same
    // name again, even if the server answers with another.
    this.#projects.set(project, details);
    return details;
  }

  /** There is no way to ask for some branches only: one reads all that are open, and what was closed last. */
  async findRequests(project: string, branches: readonly string[]): Promise<FoundRequest[]> {
    // `own.project` is the server's own spelling, which the comparison with `head.repo.full_name`
    // below depends on.
    const own = this.#projects.get(project) ?? (await this.readProject(project));
    const wanted = new Set(branches);
    // A branch's request may have been made in the project itself or in its parent, so both are
    // read. The empty list that stands for a missing parent vanishes in `flat`.
    const found = await Promise.all(
      [own.project, own.parent ?? []].flat().map(async (place) => {
        // At 50 to a page this reads up to 1000 open requests, but only the 50 closed ones that
        // changed last. A closed request older than those isn't found.
        const [open, closed] = await Promise.all([
          this.#readPages(PullSchema, `${toPath(place)}/pulls?state=open&sort=recentupdate`, 20),
          this.#readPages(PullSchema, `${toPath(place)}/pulls?state=closed&sort=recentupdate`, 1),
        ]);
        const pulls = [...open.records, ...closed.records];
        // Every fork can have a branch of the same name.
        const ownOnes = pulls.filter(
          (pull) => pull.head.repo?.full_name === own.project && wanted.has(findBranch(pull)),
        );
        // Only the requests that are left get described, because each description can cost a
        // further request to the server.
        return Promise.all(ownOnes.map((pull) => this.#describeFound(pull, place)));
      }),
    );
    // Numbers are compared across both places, so requests of the project and of its parent can
    // alternate.
    return found.flat().toSorted((one, other) => other.number - one.number);
  }

  async readRequest(place: RequestPlace): Promise<RequestDetails> {
    const path = `${toPath(place.project)}/pulls/${place.number}`;
    // These two don't depend on each other. The status has to wait, as it is asked for by the
    // commit that the pull names.
    const [pull, reviews] = await Promise.all([
      this.#program.read(PullSchema, path),
      this.#readPages(ReviewSchema, `${path}/reviews?`, 5),
    ]);
    const status = await this.#readStatus(place.project, pull.head.sha);
    // Handing over the status keeps `#describeFound` from reading it a second time.
    const found = await this.#describeFound(pull, place.project, status);
    return describePull(pull, { found, site: this.#program.site, status, reviews: reviews.records });
  }

  async readTimeline({
    project,
    number,
  }: RequestPlace): Promise<{ items: PullRequestTimelineItem[]; truncated: boolean }> {
    // Comments on the request as a whole are kept under "issues", with the same number; reviews
    // are under "pulls".
    const path = toPath(project);
    const [comments, reviews] = await Promise.all([
      this.#program.read(recordList(CommentSchema), `${path}/issues/${number}/comments`),
      this.#readPages(ReviewSchema, `${path}/pulls/${number}/reviews?`, 5),
    ]);
    // The comments of each review take a request of their own, so reviews without comments are
    // left out here. They still reach `describeConversation` in the full list.
    const withComments = reviews.records.filter(({ comments_count, state }) => comments_count && state !== "PENDING");
    const reviewComments = await Promise.all(
      withComments.map(({ id }) =>
        this.#program.read(recordList(ReviewCommentSchema), `${path}/pulls/${number}/reviews/${id}/comments`),
      ),
    );
    return {
      items: describeConversation(comments, reviews.records, reviewComments.flat()),
      truncated: !reviews.isWhole,
    };
  }

  /** The checks have no numbers by which clients could ask for more, so nobody does. */
  async readCheckDetails(): Promise<CheckoutCheckDetails> {
    throw new ForgeError("notFound", `${this.#program.brand} has no more to say of this check.`);
  }

  async search(project: string, { text, limit, kinds }: ForgeSearch): Promise<ForgeSearchItem[]> {
    // Each kind may bring up to `limit` hits, as nobody knows beforehand which kind has the newer
    // ones. The cut to `limit` comes after both are sorted together.
    const path = toPath(project);
    const find = async (type: "issues" | "pulls") => {
      const query = new URLSearchParams({ q: text.trim(), type, state: "all", limit: `${limit}` });
      return this.#program.read(recordList(IssueSchema), `${path}/issues?${query}`);
    };
    const [issues, pulls] = await Promise.all([
      kinds.includes("issue") ? find("issues") : [],
      kinds.includes("change_request") ? find("pulls") : [],
    ]);
    // What is found lacks its branches.
    const whole = await Promise.all(
      pulls.map(({ number }) => findIfThere(this.#program.read(PullSchema, `${path}/pulls/${number}`))),
    );
    // A pull that couldn't be found any more when it was read in full is dropped, and the rest are
    // still shown.
    const items = [
      ...issues.map((issue) => this.#describeIssue(issue, project)),
      ...whole.flatMap((pull) => (pull ? [this.#describeHit(pull, project)] : [])),
    ];
    // Newest first. An item without a time counts as an empty text and so goes to the end.
    return items.toSorted((one, other) => (other.updatedAt ?? "").localeCompare(one.updatedAt ?? "")).slice(0, limit);
  }

  /** Both kinds share their numbers. */
  async findByNumber(project: string, number: number, kinds: ForgeSearch["kinds"]): Promise<ForgeSearchItem[]> {
    const path = toPath(project);
    // The issue path answers for both kinds, and `pull_request` tells them apart. A pull is then
    // read again in full, for its branches.
    const issue = await findIfThere(this.#program.read(IssueSchema, `${path}/issues/${number}`));
    if (!issue) return [];
    if (!issue.pull_request) return kinds.includes("issue") ? [this.#describeIssue(issue, project)] : [];
    if (!kinds.includes("change_request")) return [];
    return [this.#describeHit(await this.#program.read(PullSchema, `${path}/pulls/${number}`), project)];
  }

  async create(project: string, { headProject, head, base, title, body }: NewRequest) {
    // A branch of another repository is named with its owner: head project "owner/tool" and branch
    // "fix" give "owner:fix". Within the same project it is just "fix".
    const owner = headProject.split("/")[0];
    const pull = await this.#program.read(PullSchema, {
      method: "POST",
      path: `${toPath(project)}/pulls`,
      body: { title, body, base, head: headProject === project ? head : `${owner}:${head}` },
    });
    return { number: pull.number, url: pull.html_url };
  }

  async merge({ project, number }: RequestPlace, { method, commit }: WantedMerge): Promise<void> {
    const path = `${toPath(project)}/pulls/${number}/merge`;
    try {
      // The commit goes along so that the server refuses if the branch has got another head since
      // the person looked.
      await this.#program.ask({ method: "POST", path, body: { Do: method, head_commit_id: commit } });
    } catch (error) {
      // Status 409 has other causes too, so the message must also speak of the head, as "head out
      // of date" does. Other errors go on unchanged.
      const isMoved = error instanceof ForgeError && error.status === 409 && /head .*(date|match)/i.test(error.message);
      throw isMoved ? new ForgeError("moved", error.message, error.status) : error;
    }
  }

  /** Clients offer it for other forges only. */
  async mergeWhenReady(): Promise<void> {
    throw new ForgeError("refused", `${this.#program.brand} can't be told from here to merge by itself.`);
  }

  /**
   * Rejects with the same error, as nothing could have been set up that would need cancelling.
   */
  cancelMerge(): Promise<void> {
    return this.mergeWhenReady();
  }

  async #readStatus(project: string, commit: string | null | undefined): Promise<CombinedStatus | undefined> {
    if (!commit) return undefined;
    const path = `${toPath(project)}/commits/${encodeURIComponent(commit)}/status`;
    return findIfThere(this.#program.read(CombinedStatusSchema, path));
  }

  /** Nothing of a request changes when its checks do, so what they say is a part of its version. */
  async #describeFound(pull: Pull, project: string, known?: CombinedStatus): Promise<FoundRequest> {
    // Only an open request has its checks read. For one that is over, the version rests on its
    // state, last commit and time of change.
    const state = describeState(pull);
    const status = state === "open" ? (known ?? (await this.#readStatus(project, pull.head.sha))) : undefined;
    const headCommit = state === "open" ? (pull.head.sha ?? "") : await this.#findLastCommit(pull, project);
    // Sorted, so that the same checks in another order don't look like a change. Two of them could
    // add "build success lint pending" to the version.
    const checks = status?.statuses?.map((each) => `${each.context} ${each.status}`).toSorted() ?? [];
    return {
      project,
      number: pull.number,
      state,
      headRefName: findBranch(pull),
      headCommit,
      version: [state, headCommit, pull.updated_at, ...checks].join(" "),
    };
  }

  /** Of a request that is over, Gitea tells what its branch has today, which may be used again. The ref stays as it was. */
  async #findLastCommit({ number, updated_at }: Pull, project: string): Promise<string> {
    // The time of the last change is part of the key, so a request that was reopened and closed
    // again is looked up anew.
    const key = `${project} ${number} ${updated_at}`;
    const known = this.#lastCommits.get(key);
    if (known) return known;
    const name = `pull/${number}/head`;
    const refs = await findIfThere(
      this.#program.read(recordList(ReferenceSchema), `${toPath(project)}/git/refs/${name}`),
    );
    // The answer is a list, from which only the ref with exactly this name counts.
    const commit = refs?.find(({ ref }) => ref === `refs/${name}`)?.object.sha ?? "";
    // An empty result isn't kept, so the next call asks again.
    if (commit) this.#lastCommits.set(key, commit);
    return commit;
  }

  /**
   * `path` must already contain its question mark, since the paging is added with "&". That is why
   * callers without a query of their own end theirs in "?". `isWhole` is false if `mostPages` were
   * read without a sign of the end.
   */
  async #readPages<Schema extends z.ZodType>(schema: Schema, path: string, mostPages: number) {
    const records: z.infer<Schema>[] = [];
    for (let page = 1; page <= mostPages; page++) {
      const { text, headers } = await this.#program.ask({ path: `${path}&limit=${pageSize}&page=${page}` });
      const found = this.#program.parse(recordList(schema), text);
      records.push(...found);
      // A server can have smaller pages than it is asked for.
      const total = Number(headers.get("x-total-count") ?? Number.NaN);
      // With a total of 70 and a server that gives 30 at most, pages of 30, 30 and 10 are read,
      // and the end is known by 70 >= 70. Without a total, `NaN` makes that comparison false and
      // the short page decides. An empty page ends the loop in either case.
      if (found.length === 0 || records.length >= total || (Number.isNaN(total) && found.length < pageSize)) {
        return { records, isWhole: true };
      }
    }
    return { records, isWhole: false };
  }

  #describeHit(pull: Pull, project: string): ForgeSearchItem {
    const { base, head } = pull;
    // A head repository that is gone has no name, so it differs from the base and counts as a
    // stranger's, with an undefined owner.
    const isStrangers = head.repo?.full_name !== (base.repo?.full_name ?? project);
    const owner = head.repo?.full_name.split("/")[0];
    return {
      ...this.#describeItem(pull, project),
      kind: "change_request",
      state: describeState(pull),
      baseRefName: base.ref,
      headRefName: isStrangers ? nameStrangersBranch(owner, findBranch(pull)) : findBranch(pull),
    };
  }

  #describeIssue(issue: Issue, project: string): ForgeSearchItem {
    return { ...this.#describeItem(issue, project), kind: "issue", state: issue.state };
  }

  /**
   * What issues and pulls have in common. `updatedAt` is left out altogether when there is no
   * time, rather than set to undefined.
   */
  #describeItem({ number, title, html_url, body, labels, updated_at }: Issue | Pull, projectPath: string) {
    return {
      forge: this.#program.site.forge,
      number,
      title,
      url: html_url,
      body: body ?? null,
      labels: labels.map(({ name }) => name),
      projectPath,
      ...(updated_at && { updatedAt: updated_at }),
    };
  }
}
