/*
 * Answers questions about projects, pull requests and issues of one GitHub site, and opens and
 * merges pull requests there. Everything goes through one `ForgeProgram`, either as a REST path or
 * by way of `GraphQl`, and what comes back is put into the host's own shape by the describing
 * functions. Two things are remembered per connection: what GitHub last said about merging a
 * commit, and the present names of renamed repositories. `findRequests` learns those names, and
 * the searches use them, so a search profits from a rename only after branches have been looked
 * up. Merges first read the request, then go through the queue, wait, or happen at once.
 */
import { z } from "zod";
import { LRUCache } from "../../../../src/base/lru-cache.ts";
import type { CheckoutPrStatus } from "../../../../src/protocol/checkout-records.ts";
import type { ForgeSearchItem } from "../../../../src/protocol/pull-request-messages.ts";
import { ForgeError } from "../forge-error.ts";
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
import {
  BranchAnswerSchema,
  ConversationAnswerSchema,
  GitHubBranchSchema,
  MergeAnswerSchema,
  NumberAnswerSchema,
  ProjectSchema,
  PullSchema,
  SearchAnswerSchema,
  type GitHubBranches,
  type GitHubCheck,
  type GitHubHit,
  type GitHubPlacedStatus,
} from "./answers.ts";
import { describeCheckRun, describeWorkflowRun } from "./describe-check.ts";
import { describeConversation } from "./describe-conversation.ts";
import { describeFound, describeStatus, findChecks, type GitHubFacts } from "./describe-status.ts";
import { GraphQl } from "./graph-ql.ts";
import {
  conversationQuery,
  disableAutoMerge,
  enableAutoMerge,
  numberQuery,
  searchQuery,
  writeBranchQuery,
  writeMergeQuery,
} from "./queries.ts";
import { StatusQueries } from "./status-queries.ts";

/** What one query takes: GitHub gives up on those that take it too long. */
const mostBranches = 50;
/** Of a hundred checks each. */
const mostCheckPages = 5;

/**
 * "mara/supper" gives the owner "mara" and the name "supper". A part that is lacking becomes
 * empty, and anything after a second slash is dropped.
 */
function splitProject(project: string): { owner: string; name: string } {
  const [owner = "", name = ""] = project.split("/");
  return { owner, name };
}

/**
 * Both parts are encoded on their own, so that a "?" or "#" in a name can't cut the path short.
 */
function placeRepository(project: string): string {
  const { owner, name } = splitProject(project);
  return `repos/${encodeURIComponent(owner)}/${encodeURIComponent(name)}`;
}

/** One site that speaks GitHub's language. */
export class GitHub implements ForgeConnection {
  readonly #program: ForgeProgram;
  readonly #graph: GraphQl;
  readonly #statuses: StatusQueries;
  /**
   * The key is the request's address followed by its head commit, so a push makes a new key and an
   * answer for the earlier commit is never taken for the new one.
   */
  readonly #merges = new LRUCache<string, Pick<CheckoutPrStatus, "mergeable"> & { mergeStateStatus: string }>(200);
  /** Repositories by earlier names, which a search doesn't know. */
  readonly #renamed = new Map<string, string>();

  constructor(program: ForgeProgram) {
    this.#program = program;
    this.#graph = new GraphQl(program);
    this.#statuses = new StatusQueries(this.#graph);
  }

  /**
   * GitHub keeps this ref in the repository that the request was made to, for forks' requests as
   * well, so the commits can be fetched without knowing the fork. Number 7 is at
   * "refs/pull/7/head".
   */
  requestRef(number: number): string {
    return `refs/pull/${number}/head`;
  }

  async readProject(project: string): Promise<ProjectDetails> {
    const found = await this.#program.read(ProjectSchema, placeRepository(project));
    // The name comes from the answer, which can differ from the one that was asked for when a
    // repository has been renamed.
    return { project: found.full_name, parent: found.parent?.full_name ?? null, defaultBranch: found.default_branch };
  }

  async findRequests(project: string, branches: readonly string[]): Promise<FoundRequest[]> {
    const found: FoundRequest[] = [];
    // 120 branches are asked about in three queries of 50, 50 and 20, one after the other. Without
    // branches nothing is asked.
    for (let start = 0; start < branches.length; start += mostBranches) {
      found.push(...(await this.#findRequests(project, branches.slice(start, start + mostBranches))));
    }
    return found;
  }

  async #findRequests(project: string, branches: readonly string[]): Promise<FoundRequest[]> {
    // These names have to agree with those that `writeBranchQuery` declares, so both count from 0
    // within the slice: "b0" is its first branch, not the first of the whole list.
    const variables = Object.fromEntries(branches.map((branch, index) => [`b${index}`, branch]));
    const { repository } = await this.#graph.ask(BranchAnswerSchema, (age) => writeBranchQuery(branches.length, age), {
      ...splitProject(project),
      ...variables,
    });
    if (!repository) throw this.#explainNothing(project);
    const own = repository.nameWithOwner;
    // The answer bears today's name. It is also what the head repositories below are compared
    // with, so a project asked for by its old name still finds its requests.
    if (own !== project) this.#renamed.set(project, own);
    // A fork's branches are meant for the repository that it was forked from, as a rule.
    const places = [repository.parent, repository].filter((each) => each !== null && each !== undefined);
    // Position ties a list to its branch, in the parent as in the repository itself. The parent's
    // requests come first in the result.
    const lists = places.flatMap((place) =>
      branches.map((branch, index) => this.#chooseOwn({ own, place, branch, list: place[`b${index}`] })),
    );
    return (await Promise.all(lists)).flat();
  }

  /**
   * `own` is the repository whose branch it is, `project` the one that the request was made to.
   * For a fork these differ: a request from "lena/supper" is found in the list of "mara/supper".
   */
  async #chooseOwn({
    own,
    place: { nameWithOwner: project },
    branch,
    list,
  }: {
    own: string;
    place: GitHubBranches;
    branch: string;
    list: unknown;
  }): Promise<FoundRequest[]> {
    // The lists have names that vary with the query, so each is checked here by itself. One that
    // is lacking is read as null, and a null result counts as no requests and no further page.
    const { nodes = [], pageInfo } = this.#program.parse(GitHubBranchSchema, JSON.stringify(list ?? null)) ?? {};
    // A request whose fork has been deleted has no head repository, and is left out as well.
    const found = nodes.filter(({ headRepository }) => headRepository?.nameWithOwner === own);
    // The second way costs more requests, and is taken only when the first page has none of the
    // own ones and there are more pages.
    if (found.length > 0 || !pageInfo?.hasNextPage) return found.map((request) => describeFound(project, request));
    // Every fork has a "main", so the own one can be far behind theirs. The older language can tell them apart.
    const head = encodeURIComponent(`${splitProject(own).owner}:${branch}`);
    // GitHub's `head` filter takes owner and branch, such as "mara:bread". At most one request
    // comes back, open or not.
    const pulls = await this.#program.read(
      z.array(PullSchema),
      `${placeRepository(project)}/pulls?head=${head}&state=all&per_page=1`,
    );
    // Just the number is used. The request is read again in the query language, so that it has the
    // same shape as those found the first way.
    return Promise.all(pulls.map(async ({ number }) => (await this.readRequest({ project, number })).found));
  }

  async readRequest({ project, number }: RequestPlace): Promise<RequestDetails> {
    const checks: GitHubCheck[] = [];
    let checksAfter: string | null = null;
    // Each round brings a page of a hundred checks, and the first starts from a null cursor. With
    // 230 checks there are three rounds, of 100, 100 and 30. After the fifth it stops, so checks
    // beyond 500 are left out.
    for (let page = 1; ; page += 1) {
      const repository: GitHubPlacedStatus = await this.#statuses.read({
        ...splitProject(project),
        number,
        checksAfter,
      });
      const request = repository?.pullRequest;
      if (!request) throw this.#explainNothing(`${project}#${number}`);
      const list = findChecks(request);
      checks.push(...(list?.nodes ?? []));
      checksAfter = list?.pageInfo.endCursor ?? null;
      if (list?.pageInfo.hasNextPage && page < mostCheckPages) continue;
      // Rights and request are those of the last round, while the checks are gathered from all of
      // them.
      const { pullRequest: _request, ...rights } = repository;
      const status = describeStatus(rights, request, checks);
      // Taken from GitHub's raw answer, not from the status that `#recallMerge` has filled in.
      // Otherwise a remembered value would make the request look settled while GitHub is still
      // working it out.
      const isLooking = request.mergeable === "UNKNOWN" || request.mergeStateStatus === "UNKNOWN";
      return {
        found: describeFound(repository.nameWithOwner, request),
        status: this.#recallMerge(status, request.headRefOid),
        isChanging: status.state === "open" && (isLooking || status.checksStatus === "pending"),
        isWaitingToMerge: status.state === "open" && Boolean(request.autoMergeRequest ?? request.isInMergeQueue),
      };
    }
  }

  /** While GitHub finds out anew whether the same commit can be merged, what it said last stays. */
  #recallMerge(status: CheckoutPrStatus, commit: string): CheckoutPrStatus {
    const facts = status.forgeSpecific as GitHubFacts;
    const isUnknown = status.mergeable === "UNKNOWN" || facts.mergeStateStatus === "UNKNOWN";
    // A closed or merged request is neither remembered nor filled in, since what held while it was
    // open no longer applies.
    if (status.state !== "open") return status;
    if (!isUnknown) {
      this.#merges.set(status.url + commit, { mergeable: status.mergeable, mergeStateStatus: facts.mergeStateStatus });
      return status;
    }
    // If GitHub said "MERGEABLE" for a commit and now says "UNKNOWN", the earlier word is given.
    // After a push there is no entry for the new commit, and "UNKNOWN" stays.
    const known = this.#merges.get(status.url + commit);
    if (!known) return status;
    // Both values are replaced together, even if one of them is known, so that they come from the
    // same answer.
    const forgeSpecific = { ...facts, mergeStateStatus: known.mergeStateStatus };
    return { ...status, mergeable: known.mergeable, forgeSpecific };
  }

  async readTimeline({ project, number }: RequestPlace) {
    const variables = { ...splitProject(project), number };
    const { repository } = await this.#graph.ask(ConversationAnswerSchema, conversationQuery, variables);
    if (!repository?.pullRequest) throw this.#explainNothing(`${project}#${number}`);
    return describeConversation(repository.pullRequest);
  }

  readCheckDetails(project: string, { checkRunId, workflowRunId }: Parameters<ForgeConnection["readCheckDetails"]>[1]) {
    const repository = placeRepository(project);
    // A check run goes before a workflow run when both are given.
    if (checkRunId !== undefined) return describeCheckRun(this.#program, repository, checkRunId);
    return describeWorkflowRun(this.#program, repository, workflowRunId ?? 0);
  }

  /**
   * The words "rye bread" among issues become `repo:mara/supper is:issue rye bread`. Without words
   * the latest updated come first.
   */
  async search(project: string, { text, limit, kinds }: ForgeSearch): Promise<ForgeSearchItem[]> {
    const words = text.split(/\s+/).filter(Boolean).map(quoteWord);
    // Only a single kind narrows the search. With both, `kind` is undefined and no "is:" is added.
    const [kind] = kinds.length === 1 ? kinds : [];
    const today = this.#renamed.get(project) ?? project;
    const query = [
      `repo:${today}`,
      ...(kind ? [kind === "issue" ? "is:issue" : "is:pr"] : []),
      ...(words.length > 0 ? words : ["sort:updated-desc"]),
    ];
    const { search } = await this.#graph.ask(SearchAnswerSchema, searchQuery, { query: query.join(" "), first: limit });
    return search.nodes.map((found) => describeHit(today, found));
  }

  /**
   * Issues and pull requests share their numbers, so one query finds either. A number that nothing
   * has, or that belongs to a kind that wasn't wanted, gives an empty list; a repository that
   * isn't found is an error.
   */
  async findByNumber(project: string, number: number, kinds: ForgeSearch["kinds"]): Promise<ForgeSearchItem[]> {
    const variables = { ...splitProject(project), number };
    const { repository } = await this.#graph.ask(NumberAnswerSchema, numberQuery, variables);
    if (!repository) throw this.#explainNothing(project);
    const found = repository.issueOrPullRequest;
    const item = found && describeHit(this.#renamed.get(project) ?? project, found);
    return item && kinds.includes(item.kind) ? [item] : [];
  }

  async create(project: string, { headProject, head, base, title, body }: NewRequest) {
    // A branch of another repository needs its owner before it, such as "lena:bread", or GitHub
    // would look for it in `project`.
    const branch = headProject === project ? head : `${splitProject(headProject).owner}:${head}`;
    const request = { title, body, head: branch, base };
    const path = `${placeRepository(project)}/pulls`;
    const { number, html_url: url } = await this.#program.read(PullSchema, { method: "POST", path, body: request });
    return { number, url };
  }

  async merge(place: RequestPlace, wanted: WantedMerge): Promise<void> {
    // An older server isn't asked about a queue, so there the merge happens at once.
    const { isMergeQueueEnabled } = await this.#findBeforeMerge(place);
    // Where there is a queue it merges, and this is the way into it.
    if (isMergeQueueEnabled) await this.mergeWhenReady(place, wanted);
    else await this.#mergeNow(place, wanted);
  }

  async #mergeNow({ project, number }: RequestPlace, { method, commit }: WantedMerge): Promise<void> {
    const path = `${placeRepository(project)}/pulls/${number}/merge`;
    try {
      // With `sha` GitHub merges only while this commit is still the head, which keeps out what
      // was pushed since the person looked.
      await this.#program.ask({ method: "PUT", path, body: { sha: commit, merge_method: method } });
    } catch (error) {
      // Status 409 can have other reasons than a moved head, so the words are looked at too. Every
      // other error is passed on as it came.
      if (!(error instanceof ForgeError) || error.status !== 409 || !/modified/i.test(error.message)) throw error;
      throw new ForgeError("moved", error.message, error.status);
    }
  }

  async mergeWhenReady(place: RequestPlace, wanted: WantedMerge): Promise<void> {
    const { id: pullRequestId } = await this.#findBeforeMerge(place);
    const mergeMethod = wanted.method.toUpperCase();
    // The mutation wants GitHub's own id instead of the number, and the method in capitals.
    // `expectedHeadOid` binds it to the commit, as `sha` does for a direct merge.
    const input = { pullRequestId, mergeMethod, expectedHeadOid: wanted.commit };
    try {
      // Nothing in the answer is needed. A refusal still throws, because `GraphQl` excuses no
      // errors of a mutation.
      await this.#graph.ask(z.unknown(), enableAutoMerge, { input });
    } catch (error) {
      // There is nothing to wait for, which GitHub refuses to do.
      if (!(error instanceof ForgeError) || !/in (clean|unstable|has_hooks) status/i.test(error.message)) throw error;
      // The same commit goes along, so this way fails as "moved" too if the branch has changed in
      // between.
      await this.#mergeNow(place, wanted);
    }
  }

  async cancelMerge(place: RequestPlace): Promise<void> {
    const { id: pullRequestId } = await this.#findBeforeMerge(place);
    await this.#graph.ask(z.unknown(), disableAutoMerge, { input: { pullRequestId } });
  }

  async #findBeforeMerge({ project, number }: RequestPlace) {
    const variables = { ...splitProject(project), number };
    const { repository } = await this.#graph.ask(MergeAnswerSchema, writeMergeQuery, variables);
    if (!repository?.pullRequest) throw this.#explainNothing(`${project}#${number}`);
    return repository.pullRequest;
  }

  /**
   * Gives the error back for the caller to throw. The words leave both reasons open, since a
   * repository that is hidden from a person looks to them like one that doesn't exist.
   */
  #explainNothing(what: string): ForgeError {
    return new ForgeError("notFound", `There is no ${what} on ${this.#program.site.host}, or you may not see it.`);
  }
}

/** So that a word is looked for, and has no meaning of its own, as "repo:" or "NOT" have. */
function quoteWord(word: string): string {
  // A word has to begin with a letter or digit: a leading "-" would exclude it. Colons and slashes
  // aren't plain either.
  const isPlain = /^[\p{L}\p{N}][\p{L}\p{N}_.-]*$/u.test(word) && !/^(and|or|not)$/i.test(word);
  // A quotation mark inside would end the quoted word early, so it becomes a space: `say"hi` turns
  // into `"say hi"`.
  return isPlain ? word : `"${word.replaceAll(/["\\]/g, " ")}"`;
}

function describeHit(projectPath: string, found: GitHubHit): ForgeSearchItem {
  const { number, title, url, body, updatedAt, labels } = found;
  const item = {
    forge: "github",
    number,
    title,
    url,
    body,
    updatedAt,
    labels: labels?.nodes.map(({ name }) => name) ?? [],
    projectPath,
  };
  // The query gives the two kinds' `state` different names, because GraphQL refuses one name for
  // fields of different types. Which one is there depends on `kind`.
  if (found.kind === "Issue") return { kind: "issue", ...item, state: found.issueState.toLowerCase() };
  const { requestState, baseRefName, headRefName, isCrossRepository, headRepositoryOwner } = found;
  return {
    kind: "change_request",
    ...item,
    state: requestState.toLowerCase(),
    baseRefName,
    headRefName: isCrossRepository ? nameStrangersBranch(headRepositoryOwner?.login, headRefName) : headRefName,
  };
}
