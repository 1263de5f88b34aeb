/*
 * Plays GitHub for the `gh` program: a request is answered either as GraphQL, executed against
 * GitHub's schema, or as REST, and both work on the same repositories, pulls and checks that tests
 * change through the public methods. Commits, conflicts and merges are real ones, made by git in
 * bare repositories. No push is announced to a pull; `#followBranch` looks for a new commit when
 * the pull is opened, resolved for a query or merged, among others. Ids and times come from
 * counters, not from the machine's clock.
 */
import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { execute, GraphQLError, parse } from "graphql";
import { canMerge, mergeOnRemote } from "../../daemon/demo/played-forge/remote-branches.ts";
import { git } from "../../daemon/world/checkouts/git.ts";
import { countPoints } from "./count-points.ts";
import { findFaults, readGitHubSchema } from "./github-schema.ts";
import { PlayedSite, type PlayedAnswer, type PlayedRequest } from "./played-site.ts";

export interface PlayedRepository {
  /** "mara/supper" */
  name: string;
  /** Where it is, as a bare repository, in which the server merges. */
  folder: string;
  parent?: PlayedRepository;
  /** Its main branch takes only what has been approved and whose checks are all green. */
  isProtected: boolean;
  /**
   * With a queue a direct merge over REST is refused, and auto-merge can be enabled whatever
   * `#judge` says of the pull.
   */
  hasMergeQueue: boolean;
}

/**
 * `conclusion` is held in the upper case of GraphQL, such as SUCCESS, and is lowered only for REST
 * answers.
 */
export interface PlayedCheck {
  id: number;
  name: string;
  /** Null while it runs. */
  conclusion: string | null;
  log: string;
  annotations: { path: string; line: number; message: string }[];
}

interface PlayedComment {
  id: string;
  author: string;
  body: string;
  at: string;
}

interface PlayedThread {
  id: string;
  path: string;
  line: number;
  isResolved: boolean;
  /** The commit that it was written on. */
  commit: string;
  comments: PlayedComment[];
}

/**
 * `open` returns the very object that stays in `pulls`, so a test can change its fields and later
 * answers follow.
 */
export interface PlayedPull {
  id: string;
  number: number;
  repository: PlayedRepository;
  /** Null when the fork is gone. */
  source: PlayedRepository | null;
  /**
   * The branch's name in `source`. In the target's repository a fork's branch has another name,
   * which `findHeadBranch` gives.
   */
  head: string;
  base: string;
  title: string;
  body: string;
  isDraft: boolean;
  state: "OPEN" | "CLOSED" | "MERGED";
  /** Its last commit; while it is open, that of its branch. */
  commit: string;
  createdAt: string;
  updatedAt: string;
  comments: PlayedComment[];
  reviews: (PlayedComment & { state: string })[];
  threads: PlayedThread[];
  /**
   * While this is set on an open pull, `endCheck` merges it as soon as it is judged CLEAN.
   */
  autoMerge: { mergeMethod: string } | null;
}

/**
 * `signIn` writes this into the settings of `gh`, and `#answer` turns away a request that brings
 * anything else.
 */
const token = "played-hub";
const site = "https://github.com";

/**
 * A small GitHub over bare repositories, which answers every query that GitHub's own schema allows, as far as it has
 * something to say: what is pushed counts at once, and what it merges is merged.
 */
export class PlayedGitHub {
  readonly site = new PlayedSite((request) => this.#answer(request));
  readonly repositories: PlayedRepository[] = [];
  readonly pulls: PlayedPull[] = [];
  /** By commit. */
  readonly checks = new Map<string, PlayedCheck[]>();
  /** What the person has spent of the 5,000 points of an hour. */
  points = 0;
  /** After a push it says only at the second look whether something can be merged. */
  isSlowToJudge = false;
  /**
   * Pairs of head commit and base tip that have been looked at once. A push to either branch makes
   * a new pair, and so another first look.
   */
  readonly #judged = new Set<string>();
  #lastId = 1000;
  #clock = Date.parse("2026-01-01T00:00:00Z");

  async addRepository(name: string, folder: string, wanted: Partial<PlayedRepository> = {}): Promise<PlayedRepository> {
    await mkdir(folder, { recursive: true });
    const { parent } = wanted;
    // A fork starts as a bare clone of its parent as it is at this moment. What is pushed to the
    // parent later doesn't reach it by itself.
    const from = parent ? ["clone", "--quiet", "--bare", parent.folder, "."] : undefined;
    await git(folder, from ?? ["init", "--quiet", "--bare", "--initial-branch", "main"]);
    const repository = { name, folder, isProtected: false, hasMergeQueue: false, ...wanted };
    this.repositories.push(repository);
    return repository;
  }

  async open(repository: PlayedRepository, wanted: Partial<PlayedPull> & { head: string }): Promise<PlayedPull> {
    const at = this.#now();
    // `wanted` is spread last, so that even `source: null` wins over the default. Numbers count
    // within one repository: after two pulls there the next is 3, however many others have.
    const pull: PlayedPull = {
      id: `PR_${this.#nextId()}`,
      number: 1 + this.pulls.filter((other) => other.repository === repository).length,
      repository,
      source: repository,
      base: "main",
      title: wanted.head,
      body: "",
      isDraft: false,
      state: "OPEN",
      commit: "",
      createdAt: at,
      updatedAt: at,
      comments: [],
      reviews: [],
      threads: [],
      autoMerge: null,
      ...wanted,
    };
    this.pulls.push(pull);
    // Fills in `commit` from the branch. If the branch isn't there yet, `commit` stays as it is
    // until a later look finds one.
    await this.#followBranch(pull);
    return pull;
  }

  comment(pull: PlayedPull, author: string, body: string): void {
    pull.comments.push(this.#say(pull, author, body));
  }

  review(pull: PlayedPull, author: string, state: string, body = ""): void {
    pull.reviews.push({ ...this.#say(pull, author, body), state });
  }

  startThread(pull: PlayedPull, author: string, body: string, { path, line }: { path: string; line: number }) {
    const comments = [this.#say(pull, author, body)];
    const thread = { id: `T_${this.#nextId()}`, path, line, isResolved: false, commit: pull.commit, comments };
    pull.threads.push(thread);
    return thread;
  }

  /** Starts a check of the branch's last commit. */
  async startCheck(repository: PlayedRepository, branch: string, name: string): Promise<PlayedCheck> {
    const commit = await this.#findTip(repository, branch);
    const check = { id: this.#nextId(), name, conclusion: null, log: "", annotations: [] };
    // Checks hang on the commit and not on the pull, so after a push the pull has none until some
    // are started for the new commit. The caller gets the same object that is stored, which lets
    // `endCheck` end it in place.
    this.checks.set(commit, [...(this.checks.get(commit) ?? []), check]);
    return check;
  }

  /** Ends it, and merges what was only waiting for that. */
  async endCheck(check: PlayedCheck, conclusion: string, rest: Partial<PlayedCheck> = {}): Promise<void> {
    Object.assign(check, { conclusion, ...rest });
    for (const pull of this.pulls) {
      // Several pulls may wait for the same check, so all are gone through, one after another:
      // each merge can move the base on which the next is judged. GraphQL's "SQUASH" becomes the
      // "squash" that `merge` takes.
      if (pull.state === "OPEN" && pull.autoMerge && (await this.#judge(pull)) === "CLEAN") {
        await this.merge(pull, pull.autoMerge.mergeMethod.toLowerCase());
      }
    }
  }

  /** As somebody else does it in the browser. */
  async merge(pull: PlayedPull, method = "merge"): Promise<void> {
    // Comes first because a pull that is no longer open doesn't follow its branch. Whether merging
    // is allowed isn't asked here; `#accept` and `endCheck` judge that before they call.
    await this.#followBranch(pull);
    const message = `${pull.title} (#${pull.number})`;
    const branches = { base: pull.base, head: findHeadBranch(pull) };
    await mergeOnRemote(pull.repository.folder, { ...branches, method: method as "merge", message });
    // The state changes only after git has merged, so if that rejects, the pull stays open and
    // keeps its auto-merge.
    Object.assign(pull, { state: "MERGED", autoMerge: null, updatedAt: this.#now() });
  }

  /** Writes the settings with which `gh` is signed in there, and gives the environment that it needs. */
  async signIn(folder: string): Promise<Record<string, string>> {
    await mkdir(folder, { recursive: true });
    readGitHubSchema(); // That takes seconds, which the first request would wait.
    const socket = join(folder, "socket");
    await this.site.listen(socket);
    // This setting sends the requests of `gh` to the played site's socket instead of over the
    // network, so the site listens before anything can be asked.
    await writeFile(join(folder, "config.yml"), `http_unix_socket: ${socket}\n`);
    const account = `github.com:\n    user: mara\n    oauth_token: ${token}\n    git_protocol: https\n`;
    await writeFile(join(folder, "hosts.yml"), account, { mode: 0o600 });
    // Makes `gh` read the two files written here and not the settings of whoever runs the tests.
    return { GH_CONFIG_DIR: folder };
  }

  #nextId(): number {
    this.#lastId += 1;
    return this.#lastId;
  }

  /** Each event comes a second after the one before. */
  #now(): string {
    // Moves on before it is read, so the first event is at 00:00:01 and no two calls give the same
    // time.
    this.#clock += 1000;
    return new Date(this.#clock).toISOString();
  }

  #say(pull: PlayedPull, author: string, body: string): PlayedComment {
    pull.updatedAt = this.#now();
    return { id: `C_${this.#nextId()}`, author, body, at: pull.updatedAt };
  }

  async #findTip({ folder }: PlayedRepository, branch: string): Promise<string> {
    // A branch that doesn't exist gives "" instead of an error, which callers can test for.
    return (await git(folder, ["rev-parse", "--verify", "--quiet", `refs/heads/${branch}`]).catch(() => "")).trim();
  }

  /** As a push does it. What is merged or closed keeps the commits that it had. */
  async #followBranch(pull: PlayedPull): Promise<void> {
    const { source, repository, head, number, state } = pull;
    const commit = source && state === "OPEN" ? await this.#findTip(source, head) : "";
    // If the fork is gone, the pull is over, or the branch is deleted or hasn't moved, the pull
    // keeps its commit and its `updatedAt`.
    if (!source || !commit || commit === pull.commit) return;
    const ref = `refs/pull/${number}/head`;
    // The ref below can only point to a commit that the target's repository has, so a fork's
    // branch is fetched into it first. The leading `+` lets a forced push replace what was fetched
    // before.
    if (source !== repository) {
      const branch = `+refs/heads/${head}:refs/heads/${findHeadBranch(pull)}`;
      await git(repository.folder, ["fetch", "--quiet", source.folder, branch]);
    }
    await git(repository.folder, ["update-ref", ref, commit]);
    Object.assign(pull, { commit, updatedAt: this.#now() });
  }

  #checksOf({ commit }: PlayedPull): PlayedCheck[] {
    return this.checks.get(commit) ?? [];
  }

  /** GitHub's `mergeStateStatus`. */
  async #judge(pull: PlayedPull): Promise<string> {
    // The first rule that fits decides: a draft with conflicts is DRAFT, and a protected pull with
    // conflicts is DIRTY and not BLOCKED.
    const { repository, base, state, isDraft, reviews } = pull;
    if (state !== "OPEN") return "UNKNOWN";
    if (isDraft) return "DRAFT";
    if (!(await canMerge(repository.folder, { base, head: findHeadBranch(pull) }))) return "DIRTY";
    // A pull without checks is green, as `every` holds for an empty list. One that still runs has
    // the conclusion null and isn't green: that gives UNSTABLE, or BLOCKED where the branch is
    // protected.
    const isGreen = this.#checksOf(pull).every(({ conclusion }) => conclusion === "SUCCESS");
    // Only the latest review counts: APPROVED followed by CHANGES_REQUESTED is not approved.
    const isApproved = reviews.at(-1)?.state === "APPROVED";
    if (repository.isProtected && !(isGreen && isApproved)) return "BLOCKED";
    return isGreen ? "CLEAN" : "UNSTABLE";
  }

  // The query language.

  async #resolvePull(pull: PlayedPull): Promise<Record<string, unknown>> {
    // Brings in the last push before the fields are read from the pull, or the answer would tell
    // of the commit before it.
    await this.#followBranch(pull);
    const { repository, source, number, state, commit, head, base, comments, reviews, threads, autoMerge } = pull;
    const key = `${commit} ${await this.#findTip(repository, base)}`;
    const isUnknown = state !== "OPEN" || (this.isSlowToJudge && !this.#judged.has(key));
    // Has to come after the question above, or the first look would already pass for the second.
    this.#judged.add(key);
    const mergeStateStatus = isUnknown ? "UNKNOWN" : await this.#judge(pull);
    const checks = this.#checksOf(pull);
    const isOver = checks.every(({ conclusion }) => conclusion !== null);
    // A failure outweighs what still runs: FAILURE beside null gives FAILURE, while SUCCESS beside
    // null gives PENDING.
    const isFailed = checks.some(({ conclusion }) => conclusion === "FAILURE");
    const statusCheckRollup =
      checks.length === 0
        ? null
        : {
            state: isFailed ? "FAILURE" : isOver ? "SUCCESS" : "PENDING",
            contexts: connect(checks.map(describeCheck)),
          };
    // The pull's own fields come first, so that the lists among them, such as `comments`, are
    // replaced below by the connections that the schema wants. More is given than a query asks
    // for; executing it picks the fields that it names.
    return {
      __typename: "PullRequest",
      ...pull,
      url: `${site}/${repository.name}/pull/${number}`,
      baseRefName: base,
      headRefName: head,
      headRefOid: commit,
      isCrossRepository: source !== repository,
      headRepository: source && { nameWithOwner: source.name },
      headRepositoryOwner: source && { __typename: "User", login: source.name.split("/")[0] },
      reviewDecision: repository.isProtected ? (reviews.at(-1)?.state ?? "REVIEW_REQUIRED") : null,
      mergeable: isUnknown ? "UNKNOWN" : mergeStateStatus === "DIRTY" ? "CONFLICTING" : "MERGEABLE",
      mergeStateStatus,
      isMergeQueueEnabled: repository.hasMergeQueue,
      isInMergeQueue: false,
      autoMergeRequest: autoMerge && { ...autoMerge, enabledAt: null, enabledBy: describePerson("mara") },
      viewerCanEnableAutoMerge: state === "OPEN" && !autoMerge,
      viewerCanDisableAutoMerge: autoMerge !== null,
      viewerCanMergeAsAdmin: false,
      viewerCanUpdateBranch: true,
      labels: connect([]),
      statusCheckRollup,
      commits: connect([{ commit: { statusCheckRollup } }]),
      comments: connect(comments.map((comment) => ({ ...describeComment(comment), isMinimized: false }))),
      reviews: connect(
        reviews.map((review) => ({ ...describeComment(review), state: review.state, submittedAt: review.at })),
      ),
      reviewThreads: connect(
        threads.map((thread) => {
          // Once the pull has moved on from the thread's commit, `line` becomes null and only
          // `originalLine` still tells where the thread began.
          const isOutdated = thread.commit !== commit;
          return {
            ...thread,
            isOutdated,
            line: isOutdated ? null : thread.line,
            originalLine: thread.line,
            comments: connect(
              thread.comments.map((comment) => ({ ...describeComment(comment), pullRequestReview: null })),
            ),
          };
        }),
      ),
    };
  }

  /**
   * The functions in here are called by the GraphQL library with the field's arguments, so the git
   * work of resolving pulls is done only if the query asks for them. `parent` is resolved right
   * away, up to the repository that has none.
   */
  #resolveRepository(repository: PlayedRepository): Record<string, unknown> {
    // Newest first, in a copy that leaves the order of `pulls` alone.
    const own = this.pulls.filter((pull) => pull.repository === repository).toReversed();
    return {
      nameWithOwner: repository.name,
      parent: repository.parent && this.#resolveRepository(repository.parent),
      autoMergeAllowed: true,
      mergeCommitAllowed: true,
      squashMergeAllowed: true,
      rebaseMergeAllowed: true,
      viewerDefaultMergeMethod: "MERGE",
      pullRequests: async ({ headRefName, first }: { headRefName: string; first: number }) => {
        const found = own.filter(({ head }) => head === headRefName);
        const nodes = await Promise.all(found.slice(0, first).map((pull) => this.#resolvePull(pull)));
        // Three pulls of that branch with `first` 2 give two nodes and `hasNextPage` true.
        return { nodes, pageInfo: { hasNextPage: found.length > first } };
      },
      pullRequest: ({ number }: { number: number }) => this.#resolveOne(own.find((pull) => pull.number === number)),
      issueOrPullRequest: ({ number }: { number: number }) =>
        this.#resolveOne(own.find((pull) => pull.number === number)),
    };
  }

  #resolveOne(pull: PlayedPull | undefined) {
    // Thrown inside a resolver, this becomes an entry among the answer's `errors`, and
    // `#answerQuery` moves the type to where `gh` gets it.
    if (!pull) throw new GraphQLError("Could not resolve to a node", { extensions: { type: "NOT_FOUND" } });
    return this.#resolvePull(pull);
  }

  /**
   * The library looks up each top field of a query or mutation here by its name and calls it with
   * its arguments. Arrow functions keep `this` on the played GitHub, whatever they are called on.
   */
  readonly #root = {
    repository: ({ owner, name }: { owner: string; name: string }) => {
      const repository = this.repositories.find((each) => each.name === `${owner}/${name}`);
      if (!repository)
        throw new GraphQLError("Could not resolve to a Repository", { extensions: { type: "NOT_FOUND" } });
      return this.#resolveRepository(repository);
    },
    search: async ({ query, first }: { query: string; first: number }) => {
      // What remains without the qualifiers has to stand in the title, word for word, with case
      // and quotes ignored: `repo:mara/supper is:pr "Soup"` finds "Cold soup".
      const words = query.split(" ").filter((word) => !/^(repo|is|sort):/.test(word));
      // The blank after the name keeps a search in "mara/supper" from finding pulls of
      // "mara/supper-club".
      const isFound = ({ title, repository }: PlayedPull) =>
        query.startsWith(`repo:${repository.name} `) &&
        words.every((word) => title.toLowerCase().includes(word.replaceAll('"', "").toLowerCase()));
      const found = query.includes("is:issue") ? [] : this.pulls.filter(isFound).slice(0, first);
      return { nodes: await Promise.all(found.map((pull) => this.#resolvePull(pull))) };
    },
    enablePullRequestAutoMerge: async ({ input }: { input: Record<string, string> }) => {
      const pull = this.pulls.find(({ id }) => id === input["pullRequestId"])!;
      await this.#followBranch(pull);
      // Refuses if something was pushed since the caller looked, so that nothing unseen gets
      // merged later.
      if (input["expectedHeadOid"] !== pull.commit) throw new GraphQLError("Head sha did not match the expected sha");
      const state = await this.#judge(pull);
      // Without a queue only a BLOCKED pull is taken, as it has something to wait for. One that is
      // CLEAN is refused, and so is one with conflicts.
      if (!pull.repository.hasMergeQueue && state !== "BLOCKED")
        throw new GraphQLError(`Pull request Pull request is in ${state.toLowerCase()} status`);
      pull.autoMerge = { mergeMethod: input["mergeMethod"]! };
      pull.updatedAt = this.#now();
      return { pullRequest: pull };
    },
    disablePullRequestAutoMerge: ({ input }: { input: Record<string, string> }) => {
      const pull = this.pulls.find(({ id }) => id === input["pullRequestId"])!;
      pull.autoMerge = null;
      pull.updatedAt = this.#now();
      return { pullRequest: pull };
    },
  };

  async #answerQuery({ body }: PlayedRequest): Promise<PlayedAnswer> {
    const { query, variables } = body as { query: string; variables: Record<string, unknown> };
    // Points are counted before the query is checked, so one with faults costs as well. A mutation
    // costs one point, whatever it asks for.
    this.points += query.trimStart().startsWith("mutation") ? 1 : countPoints(query);
    const faults = findFaults(query);
    // A query that the schema doesn't allow is answered with all its faults and isn't executed, so
    // it changes nothing.
    if (faults.length > 0) return { body: { errors: faults.map((message) => ({ message })) } };
    const [schema, document] = [readGitHubSchema(), parse(query)];
    const { data, errors } = await execute({ schema, document, rootValue: this.#root, variableValues: variables });
    // The library keeps the type in `extensions`; here it is put beside the message. Data and
    // errors can come together, when only some fields failed.
    const told = errors?.map(({ message, extensions, path }) => ({ message, path, type: extensions["type"] }));
    return { body: { data, ...(told && { errors: told }) } };
  }

  // The older language.

  async #answer(request: PlayedRequest): Promise<PlayedAnswer> {
    // Asked before all else, so a request with a wrong token costs no points.
    if (request.token !== token) return { status: 401, body: { message: "Bad credentials" } };
    // The base only serves to parse an address that is a mere path; its host isn't used.
    const { pathname, searchParams } = new URL(request.url, "http://played");
    if (pathname === "/graphql") return this.#answerQuery(request);
    this.points += 1;
    // "/repos/mara/supper/pulls/3/merge" gives the owner "mara", the name "supper" and the rest
    // "pulls", "3", "merge". Decoding after the split keeps an encoded slash within its part.
    const [, , owner, name, ...rest] = pathname.split("/").map(decodeURIComponent);
    const repository = this.repositories.find((each) => each.name === `${owner}/${name}`);
    if (!repository) return { status: 404, body: { message: "Not Found" } };
    const [list, id, action] = rest;
    if (!list) {
      const parent = repository.parent && { full_name: repository.parent.name };
      return { body: { full_name: repository.name, default_branch: "main", parent } };
    }
    const wanted = (request.body ?? {}) as Record<string, string>;
    if (list === "pulls" && request.method === "POST") return this.#create(repository, wanted);
    if (list === "pulls" && action === "merge") {
      const pull = this.pulls.find((each) => each.repository === repository && `${each.number}` === id)!;
      return this.#accept(pull, wanted);
    }
    // Creating and merging have been dealt with above, so what is left under "pulls" is taken as a
    // search by head, such as "mara:soup" for the branch "soup" of a repository of "mara".
    if (list === "pulls") {
      const [source, head] = searchParams.get("head")!.split(":");
      const found = this.pulls.filter(
        (pull) => pull.repository === repository && pull.head === head && pull.source?.name.startsWith(`${source}/`),
      );
      return { body: found.toReversed().map(({ number }) => ({ number, html_url: "" })) };
    }
    // The id may stand anywhere in the rest of the path, so "check-runs/1001" and
    // "actions/jobs/1001/logs" lead to the same check.
    const check = [...this.checks.values()].flat().find((each) => rest.includes(`${each.id}`));
    if (!check) return { status: 404, body: { message: "Not Found" } };
    if (rest.at(-1) === "logs") return { body: check.log };
    if (action === "annotations") return { body: check.annotations.map(describeAnnotation) };
    return { body: describeCheckRun(check) };
  }

  async #create(repository: PlayedRepository, { title, body, head = "", base }: Record<string, string>) {
    // Turned round, the branch comes first whether or not an owner is named: "mara:soup" gives
    // "soup" and "mara", and "soup" gives no owner, which means the repository itself.
    const [branch = "", owner] = head.split(":").toReversed();
    const source = owner ? this.repositories.find((each) => each.name.startsWith(`${owner}/`))! : repository;
    // Only an open pull stands in the way of another from the same branch; after a merge or a
    // close a new one can be made.
    const isSame = (pull: PlayedPull) => pull.source === source && pull.head === branch && pull.state === "OPEN";
    if (this.pulls.some((pull) => pull.repository === repository && isSame(pull))) {
      const message = `A pull request already exists for ${source.name.split("/")[0]}:${branch}.`;
      return { status: 422, body: { message: "Validation Failed", errors: [{ resource: "PullRequest", message }] } };
    }
    const pull = await this.open(repository, { source, head: branch, base: base!, title: title!, body: body! });
    return { status: 201, body: { number: pull.number, html_url: `${site}/${repository.name}/pull/${pull.number}` } };
  }

  async #accept(pull: PlayedPull, { sha, merge_method: method }: Record<string, string>): Promise<PlayedAnswer> {
    await this.#followBranch(pull);
    const { state, repository } = pull;
    // The caller may leave `sha` out. If it is given, it is compared with the commit after the
    // last push, which is why the branch is followed first.
    if (sha && sha !== pull.commit)
      return { status: 409, body: { message: "Head branch was modified. Review and try the merge again." } };
    const judgement = await this.#judge(pull);
    // The state is asked for by itself because `#judge` calls a closed or merged pull UNKNOWN,
    // which neither refusal would catch. UNSTABLE passes, so red checks alone don't stop a merge
    // into an unprotected branch.
    if (state !== "OPEN" || judgement === "DIRTY" || judgement === "DRAFT")
      return { status: 405, body: { message: "Pull Request is not mergeable" } };
    if (judgement === "BLOCKED" || repository.hasMergeQueue)
      return {
        status: 405,
        body: { message: "At least 1 approving review is required by reviewers with write access." },
      };
    await this.merge(pull, method);
    return { body: { merged: true, message: "Pull Request successfully merged" } };
  }
}

/** A fork's commits come into the target's repository under a name that no person gives. */
const findHeadBranch = ({ source, repository, head, number }: PlayedPull) =>
  source === repository ? head : `played-pull-${number}`;

/**
 * Everything is on one page, whatever length the query asks for, so there is never a next one.
 */
const connect = (nodes: readonly unknown[]) => ({
  nodes,
  totalCount: nodes.length,
  pageInfo: { hasNextPage: false, hasPreviousPage: false, endCursor: null },
});

const describePerson = (login: string) => ({
  __typename: "User",
  login,
  avatarUrl: `${site}/${login}.png`,
  url: `${site}/${login}`,
});

const describeComment = ({ id, author, body, at }: PlayedComment) => ({
  id,
  author: describePerson(author),
  body,
  createdAt: at,
  url: `${site}/comments/${id}`,
});

/**
 * The null conclusion of a running check also gives `completedAt` null. A finished one is told to
 * have taken 65 seconds.
 */
const describeCheck = ({ id, name, conclusion }: PlayedCheck) => ({
  __typename: "CheckRun",
  databaseId: id,
  name,
  status: conclusion ? "COMPLETED" : "IN_PROGRESS",
  conclusion,
  detailsUrl: `${site}/checks/${id}`,
  startedAt: "2026-01-01T00:00:00Z",
  completedAt: conclusion && "2026-01-01T00:01:05Z",
  checkSuite: { workflowRun: { databaseId: 7, workflow: { name: "CI" } } },
});

/**
 * The same check as REST tells of it, with status and conclusion in lower case. The annotations
 * are only counted here; their text has a request of its own.
 */
const describeCheckRun = ({ id, name, conclusion, annotations }: PlayedCheck) => ({
  id,
  name,
  status: conclusion ? "completed" : "in_progress",
  conclusion: conclusion?.toLowerCase() ?? null,
  html_url: `${site}/checks/${id}`,
  details_url: `${site}/checks/${id}`,
  app: { slug: "github-actions" },
  output: { title: null, summary: null, text: null, annotations_count: annotations.length },
});

const describeAnnotation = ({ path, line, message }: PlayedCheck["annotations"][number]) => ({
  path,
  start_line: line,
  end_line: line,
  annotation_level: "failure",
  message,
  title: null,
  raw_details: null,
});
