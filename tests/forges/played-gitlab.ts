/*
 * Plays a GitLab server for tests: projects, merge requests, pipelines and issues are kept in
 * memory, while branches, commits and merges are real Git operations on bare repositories. Tests
 * set up that state through the public methods, and HTTP requests that arrive at the site read and
 * change the same state. Nothing announces a push, so branches are looked up again before merge
 * requests are answered for, merged or checked at the end of a pipeline. One shared judgement of
 * mergeability serves the description of a merge request, the accepting of a merge and the
 * automatic merges.
 */
import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type * as gitlab from "@gitbeaker/core";
import { git } from "../../daemon/world/checkouts/git.ts";
import { canMerge, mergeOnRemote } from "../../daemon/demo/played-forge/remote-branches.ts";
import { PlayedSite, type PlayedAnswer, type PlayedRequest } from "./played-site.ts";

export interface PlayedProject {
  id: number;
  /** With all its groups: "team/tools/supper". */
  path: string;
  /** Its bare repository, in which the server merges. */
  folder: string;
  forkedFrom?: PlayedProject;
  /**
   * Any value but "merge" also demands that the target branch be an ancestor of the head before a
   * request counts as mergeable.
   */
  mergeMethod: "merge" | "rebase_merge" | "ff";
  /**
   * "always" and "never" overrule the merge request's own choice when it is merged. The two
   * defaults leave that choice standing and only preset it for requests created over HTTP.
   */
  squashOption: "never" | "always" | "default_on" | "default_off";
  /**
   * With this set, a merge request that has no pipeline at all for its current commit is held back
   * too.
   */
  needsPipeline: boolean;
  approvalsRequired: number;
  /** Whether the person who is signed in may merge there. */
  canMerge: boolean;
}

export interface PlayedJob {
  id: number;
  name: string;
  stage: string;
  status: string;
  /**
   * A failed job with this flag is left out when the status of its pipeline is worked out.
   */
  allowFailure?: boolean;
  duration?: number;
  /** What it printed. */
  trace?: string;
}

export interface PlayedPipeline {
  id: number;
  project: PlayedProject;
  branch: string;
  sha: string;
  /** In the order of their stages. */
  jobs: PlayedJob[];
}

interface PlayedNote {
  author: string;
  body: string;
  isSystem?: boolean;
  /** The line of a file in the version that the merge request had then. */
  place?: { path: string; line: number; startLine?: number };
}

interface PlayedDiscussion {
  id: string;
  /**
   * The `sha` is the commit in which the note's line is read. It starts as the request's commit at
   * that time and moves on only while the line keeps its text.
   */
  notes: (PlayedNote & { id: number; at: string; sha: string })[];
  isResolved: boolean;
}

export interface PlayedMergeRequest {
  /**
   * Counted per target project, so two projects can both have a number 1.
   */
  iid: number;
  target: PlayedProject;
  /** Nothing when the fork is gone. */
  source: PlayedProject | null;
  sourceBranch: string;
  targetBranch: string;
  title: string;
  description: string;
  state: "opened" | "closed" | "merged";
  /** Its last commit; while it is open, that of its branch. */
  sha: string;
  isSquashed: boolean;
  /**
   * Set while the request waits for its pipeline; merging or cancelling clears it.
   */
  isAutoMerged: boolean;
  approvedBy: string[];
  discussions: PlayedDiscussion[];
  /**
   * An ISO string in UTC, so comparing it as text orders by time.
   */
  updatedAt: string;
  createdAt: string;
}

interface PlayedIssue {
  project: PlayedProject;
  iid: number;
  title: string;
  description: string;
}

/**
 * Job statuses that count as not ended. They keep a pipeline "running", and ending the pipeline
 * turns them into "success". A status outside this list other than "failed", such as "manual",
 * neither fails nor delays a pipeline.
 */
const atWork = ["created", "waiting_for_resource", "preparing", "pending", "running", "scheduled"];

/**
 * A failure that counts wins over unfinished work: one failed and one running job give "failed"
 * already. If the only failed job is allowed to fail and the rest succeeded, the result is
 * "success", as it is for a pipeline without jobs.
 */
export function describePipelineStatus({ jobs }: PlayedPipeline): string {
  const counted = jobs.filter(({ status, allowFailure }) => !(status === "failed" && allowFailure));
  if (counted.some(({ status }) => status === "failed")) return "failed";
  if (counted.some(({ status }) => atWork.includes(status))) return "running";
  return "success";
}

/** A small GitLab over bare repositories: what is pushed there counts at once, and what it merges is merged. */
export class PlayedGitLab {
  readonly site: PlayedSite;
  readonly name: string;
  readonly projects: PlayedProject[] = [];
  readonly mergeRequests: PlayedMergeRequest[] = [];
  readonly pipelines: PlayedPipeline[] = [];
  readonly issues: PlayedIssue[] = [];
  /**
   * One counter serves projects, jobs, pipelines, discussions and notes, so numbers it gives out
   * never repeat between them. The first is 101.
   */
  #lastId = 100;

  constructor(name = "gitlab.com") {
    this.name = name;
    this.site = new PlayedSite((request) => this.#answer(request));
  }

  /**
   * A fork starts as a bare clone with the branches its origin has at this moment; later pushes to
   * either do not reach the other. Cloning into "." needs an empty folder. The wanted values are
   * spread last, so they replace any default, the id included.
   */
  async addProject(path: string, folder: string, wanted: Partial<PlayedProject> = {}): Promise<PlayedProject> {
    await mkdir(folder, { recursive: true });
    const { forkedFrom } = wanted;
    const from = forkedFrom ? ["clone", "--quiet", "--bare", forkedFrom.folder, "."] : undefined;
    await git(folder, from ?? ["init", "--quiet", "--bare", "--initial-branch", "main"]);
    const project: PlayedProject = {
      id: this.#nextId(),
      path,
      folder,
      mergeMethod: "merge",
      squashOption: "default_off",
      needsPipeline: false,
      approvalsRequired: 0,
      canMerge: true,
      ...wanted,
    };
    this.projects.push(project);
    return project;
  }

  /**
   * The source defaults to the target only when it is left out; an explicit null stays null and
   * stands for a fork that is gone. The remaining fields overrule the defaults below.
   */
  async open(
    target: PlayedProject,
    { sourceBranch, source = target, ...more }: Partial<PlayedMergeRequest> & { sourceBranch: string },
  ): Promise<PlayedMergeRequest> {
    const now = new Date().toISOString();
    const request: PlayedMergeRequest = {
      iid: 1 + this.mergeRequests.filter((other) => other.target === target).length,
      target,
      source,
      sourceBranch,
      targetBranch: "main",
      title: sourceBranch,
      description: "",
      state: "opened",
      sha: "",
      isSquashed: false,
      isAutoMerged: false,
      approvedBy: [],
      discussions: [],
      updatedAt: now,
      createdAt: now,
      ...more,
    };
    this.mergeRequests.push(request);
    // The empty `sha` from above differs from any commit found, so this first look fills it in.
    // Without such a branch it stays as it was.
    await this.#followBranch(request);
    return request;
  }

  /**
   * Adds a note to the given discussion, or starts a new one. The note is tied to the commit the
   * request has in memory, so a place must refer to that version, even if a newer push has not
   * been picked up yet.
   */
  say(request: PlayedMergeRequest, note: PlayedNote, discussion?: PlayedDiscussion): PlayedDiscussion {
    const at = new Date().toISOString();
    // The id takes the form of a 40-digit hexadecimal hash: 107 becomes 38 zeros followed by "6b".
    const thread = discussion ?? { id: this.#nextId().toString(16).padStart(40, "0"), notes: [], isResolved: false };
    thread.notes.push({ id: this.#nextId(), at, sha: request.sha, ...note });
    // A discussion that was passed in is already listed, and adding it again would show it twice.
    if (!discussion) request.discussions.push(thread);
    request.updatedAt = at;
    return thread;
  }

  approve(request: PlayedMergeRequest, author: string): void {
    request.approvedBy.push(author);
    this.say(request, { author, body: "approved this merge request", isSystem: true });
  }

  /**
   * Ties the pipeline to the commit the branch has now. After a further push, a merge request no
   * longer finds it and needs a new one.
   */
  async startPipeline(project: PlayedProject, branch: string, jobs: Omit<PlayedJob, "id">[]): Promise<PlayedPipeline> {
    const sha = await this.#findBranch(project, branch);
    const numbered = jobs.map((job) => ({ id: this.#nextId(), ...job }));
    const pipeline = { id: this.#nextId(), project, branch, sha, jobs: numbered };
    this.pipelines.push(pipeline);
    return pipeline;
  }

  /** Ends all jobs that have not ended yet, and merges what was only waiting for that. */
  async endPipeline(pipeline: PlayedPipeline): Promise<void> {
    // Jobs that have already failed stay failed, so the pipeline can still end as "failed".
    for (const job of pipeline.jobs) if (atWork.includes(job.status)) Object.assign(job, { status: "success" });
    // Goes through all waiting requests, not just those of this pipeline, and leaves the decision
    // to the judgement. They go one after the other because each merge can move the target branch
    // that the next one is judged against.
    for (const request of this.mergeRequests) {
      if (!request.isAutoMerged || request.state !== "opened") continue;
      // A push since the last look must be known first: its new commit has no successful pipeline
      // of its own, which holds the merge back where the project needs one.
      await this.#followBranch(request);
      if ((await this.#judge(request)) === "mergeable") await this.merge(request);
    }
  }

  /**
   * Merges without judging, so callers that must respect drafts, approvals or pipelines have to
   * judge first. The state changes only after the merge in the repository has gone through; if
   * that throws, the request stays open.
   */
  async merge(request: PlayedMergeRequest): Promise<void> {
    await this.#followBranch(request);
    const { target, targetBranch, title, iid, isSquashed } = request;
    const { squashOption, mergeMethod, folder } = target;
    // With "default_off" and a request marked for squashing, the method is "squash". With "never"
    // the same mark is ignored and the project's method decides: "ff" becomes "rebase", the other
    // two become "merge".
    const squashes = squashOption === "always" || (isSquashed && squashOption !== "never");
    const method = squashes ? "squash" : mergeMethod === "ff" ? "rebase" : "merge";
    const message = `${title}\n\nSee merge request ${target.path}!${iid}`;
    await mergeOnRemote(folder, { base: targetBranch, head: headBranch(request), method, message });
    Object.assign(request, { state: "merged", isAutoMerged: false, updatedAt: new Date().toISOString() });
  }

  /** Writes the settings with which `glab` is signed in there, and gives the environment that it needs. */
  async signIn(folder: string, otherSites: readonly string[] = []): Promise<Record<string, string>> {
    // Listening comes first, since the address it yields is written into the settings.
    const address = await this.site.listen();
    const describe = (site: string) => `  ${site}:\n    api_protocol: http\n    api_host: ${address}\n`;
    // The other hosts get the same address but no token. The token here must equal the one that
    // `#answer` compares with, or every request ends in a 401. The indentation is part of the
    // YAML: it places these keys under their host.
    const own = `${describe(this.name)}    token: played-lab\n    user: mara\n`;
    await mkdir(folder, { recursive: true });
    await writeFile(join(folder, "config.yml"), `hosts:\n${own}${otherSites.map(describe).join("")}`, { mode: 0o600 });
    return { GLAB_CONFIG_DIR: folder };
  }

  #nextId(): number {
    this.#lastId += 1;
    return this.#lastId;
  }

  /**
   * Gives the commit of a branch, or an empty string when Git fails, for instance because the
   * branch does not exist. The full `refs/heads/` name keeps a tag of the same name from matching.
   */
  async #findBranch(project: PlayedProject, branch: string): Promise<string> {
    const found = await git(project.folder, ["rev-parse", "--verify", "--quiet", `refs/heads/${branch}`]).catch(
      () => "",
    );
    return found.trim();
  }

  /** As a push does it. What is merged or closed keeps the commits that it had. */
  async #followBranch(request: PlayedMergeRequest): Promise<void> {
    const { source, target, sourceBranch, iid, state } = request;
    const sha = source && state === "opened" ? await this.#findBranch(source, sourceBranch) : "";
    // A missing branch leaves the last known commit in place. An unchanged one returns here too,
    // so merely reading a request does not alter its `updatedAt`.
    if (!sha || sha === request.sha) return;
    // The fork's commits must be in the target's repository before the ref below can point to
    // them. The leading "+" lets a force-pushed branch replace the earlier one. The source cannot
    // be null here, since the commit would then be empty.
    if (source !== target) {
      await git(target.folder, [
        "fetch",
        "--quiet",
        source!.folder,
        `+refs/heads/${sourceBranch}:refs/heads/${headBranch(request)}`,
      ]);
    }
    await git(target.folder, ["update-ref", `refs/merge-requests/${iid}/head`, sha]);
    // Lines are read from the target's repository, so this has to follow the fetch.
    await this.#moveNotes(request, sha);
    // A new commit takes an approval of the old ones back only where a project wants it; here none does.
    Object.assign(request, { sha, updatedAt: new Date().toISOString() });
  }

  /** What was said of a line goes along to the new version, unless the line has changed. */
  async #moveNotes({ discussions, target }: PlayedMergeRequest, sha: string): Promise<void> {
    // Line numbers start at 1. A file that is absent from the commit reads as empty text.
    const readLine = async (commit: string, { path, line }: { path: string; line: number }) => {
      const text = await git(target.folder, ["show", `${commit}:${path}`]).catch(() => "");
      return text.split("\n")[line - 1];
    };
    for (const note of discussions.flatMap(({ notes }) => notes)) {
      if (!note.place) continue;
      const isSame = (await readLine(note.sha, note.place)) === (await readLine(sha, note.place));
      if (isSame) note.sha = sha;
    }
  }

  /**
   * The latest match wins, so a second pipeline for the same commit replaces the first. The
   * project is not compared, so a pipeline in the fork and one in the target are both found.
   */
  #findPipeline({ sha, sourceBranch }: PlayedMergeRequest): PlayedPipeline | undefined {
    return this.pipelines.findLast((pipeline) => pipeline.sha === sha && pipeline.branch === sourceBranch);
  }

  /**
   * Returns the first obstacle in this order, so a draft with conflicts reports "draft_status".
   * The request must have followed its branch beforehand, because the checks use the stored commit
   * and the head branch in the target's repository.
   */
  async #judge(request: PlayedMergeRequest): Promise<string> {
    const { target, targetBranch, state, title, approvedBy } = request;
    if (state !== "opened") return "not_open";
    if (/^draft:/i.test(title)) return "draft_status";
    if (!(await canMerge(target.folder, { base: targetBranch, head: headBranch(request) }))) return "conflict";
    const pipeline = this.#findPipeline(request);
    const status = pipeline && describePipelineStatus(pipeline);
    if (target.needsPipeline && status === "running") return "ci_still_running";
    // Catches a failed pipeline as well as a missing one, whose status is undefined.
    if (target.needsPipeline && status !== "success") return "ci_must_pass";
    if (approvedBy.length < target.approvalsRequired) return "not_approved";
    if (target.mergeMethod !== "merge") {
      // Git exits with an error when the target branch has commits that the head lacks, and that
      // rejection becomes true: the head must be rebased first.
      const base = ["merge-base", "--is-ancestor", `refs/heads/${targetBranch}`, `refs/heads/${headBranch(request)}`];
      if (
        await git(target.folder, base).then(
          () => false,
          () => true,
        )
      )
        return "need_rebase";
    }
    return "mergeable";
  }

  /**
   * All users share the id 1; only the name tells them apart.
   */
  #describeUser(username: string) {
    const web_url = `https://${this.name}/${username}`;
    return { id: 1, name: username, username, state: "active", avatar_url: `${web_url}.png`, web_url };
  }

  /**
   * Calls itself for the origin of a fork, so a fork of a fork nests twice. Without an origin the
   * key is absent rather than null.
   */
  #describeProject(project: PlayedProject): Partial<gitlab.ProjectSchema> {
    const { id, path, forkedFrom, mergeMethod, squashOption } = project;
    return {
      id,
      path_with_namespace: path,
      web_url: `https://${this.name}/${path}`,
      default_branch: "main",
      merge_method: mergeMethod,
      squash_option: squashOption,
      ...(forkedFrom && { forked_from_project: this.#describeProject(forkedFrom) }),
    };
  }

  #describePipeline(pipeline: PlayedPipeline): Partial<gitlab.ExpandedPipelineSchema> {
    const { id, project, sha, branch } = pipeline;
    const web_url = `https://${this.name}/${project.path}/-/pipelines/${id}`;
    return { id, project_id: project.id, sha, ref: branch, status: describePipelineStatus(pipeline), web_url };
  }

  /** Lists lack what is only worked out for one that is asked for by itself. */
  #describeListed(request: PlayedMergeRequest): Partial<gitlab.MergeRequestSchema> {
    const { iid, target, source, title, description, sourceBranch, targetBranch, state, sha } = request;
    // The id joins both numbers: project 101 and request 2 give 101002, which stays distinct while
    // a project has fewer than 1000 requests. Mergeability is left "unchecked" because judging it
    // runs Git. Among the discussions, only those whose first note has a place can block.
    return {
      id: target.id * 1000 + iid,
      iid,
      project_id: target.id,
      web_url: `https://${this.name}/${target.path}/-/merge_requests/${iid}`,
      title,
      description,
      state,
      draft: /^draft:/i.test(title),
      source_branch: sourceBranch,
      target_branch: targetBranch,
      // The package's types know of no fork that is gone.
      source_project_id: (source?.id ?? null) as number,
      target_project_id: target.id,
      sha,
      labels: [],
      squash: request.isSquashed,
      merge_when_pipeline_succeeds: request.isAutoMerged,
      merge_status: "unchecked",
      detailed_merge_status: "unchecked",
      has_conflicts: false,
      blocking_discussions_resolved: request.discussions.every(
        ({ notes, isResolved }) => !notes[0]?.place || isResolved,
      ),
      created_at: request.createdAt,
      updated_at: request.updatedAt,
    };
  }

  async #describe(request: PlayedMergeRequest): Promise<Record<string, unknown>> {
    const status = await this.#judge(request);
    const pipeline = this.#findPipeline(request);
    // The listed form is spread first so that the judged values replace its unchecked ones. Only a
    // conflict gives "cannot_be_merged"; a draft still counts as "can_be_merged" and shows its
    // obstacle in the detailed status.
    return {
      ...this.#describeListed(request),
      merge_status: status === "conflict" ? "cannot_be_merged" : "can_be_merged",
      detailed_merge_status: status,
      has_conflicts: status === "conflict",
      diff_refs: { base_sha: request.sha, start_sha: request.sha, head_sha: request.sha },
      head_pipeline: pipeline ? this.#describePipeline(pipeline) : null,
      user: { can_merge: request.target.canMerge },
    };
  }

  #describeDiscussion({ id, notes, isResolved }: PlayedDiscussion): Record<string, unknown> {
    // A first note on a line, or any reply, makes a thread that can be resolved. The single system
    // note of an approval is neither, so it has type null and no `resolved` key.
    const isThread = Boolean(notes[0]?.place) || notes.length > 1;
    return {
      id,
      individual_note: !isThread,
      notes: notes.map((note) => ({
        id: note.id,
        type: note.place ? "DiffNote" : isThread ? "DiscussionNote" : null,
        body: note.body,
        author: this.#describeUser(note.author),
        created_at: note.at,
        updated_at: note.at,
        system: note.isSystem ?? false,
        resolvable: isThread,
        ...(isThread && { resolved: isResolved }),
        ...(note.place && {
          position: {
            position_type: "text",
            head_sha: note.sha,
            new_path: note.place.path,
            old_path: note.place.path,
            new_line: note.place.line,
            old_line: null,
            line_range: note.place.startLine ? { start: { new_line: note.place.startLine } } : null,
          },
        }),
      })),
    };
  }

  async #answer({ method, url, body, token }: PlayedRequest): Promise<PlayedAnswer> {
    if (token !== "played-lab") return { status: 401, body: { message: "401 Unauthorized" } };
    // The base only lets a relative address be parsed; its host is not used.
    const { pathname, searchParams } = new URL(url, "http://played");
    // Splitting comes before decoding, so an encoded project path remains one part.
    // "/api/v4/projects/team%2Ftools%2Fsupper/merge_requests/3/merge" gives the project
    // "team/tools/supper", the list "merge_requests", the id "3" and the action "merge".
    const [, kind, projectId, list, id, action] = pathname.replace("/api/v4", "").split("/").map(decodeURIComponent);
    if (kind === "user") return { body: this.#describeUser("mara") };
    const project = this.projects.find(({ id: number, path }) => projectId === `${number}` || projectId === path);
    if (kind !== "projects" || !project) return { status: 404, body: { message: "404 Project Not Found" } };
    if (!list) return { body: this.#describeProject(project) };
    const wanted = (body ?? {}) as Record<string, unknown>;
    if (list === "merge_requests") {
      const own = this.mergeRequests.filter(({ target }) => target === project);
      // Must run before anything is listed or answered, since filtering, sorting and the `sha`
      // check rely on what the branches hold now.
      for (const request of own) await this.#followBranch(request);
      if (!id && method === "POST") return this.#create(project, wanted);
      if (!id) return this.#list(own, searchParams);
      // An unknown number falls through to the 404 at the end, as it does for the other lists.
      const request = own.find(({ iid }) => `${iid}` === id);
      if (request) return this.#answerFor(request, { method, action, wanted, searchParams });
    }
    if (list === "issues") {
      const own = this.issues.filter((issue) => issue.project === project);
      const words = searchParams.get("search")?.toLowerCase() ?? "";
      // An id must match exactly, while a search looks for its words in the title. Without a
      // search the empty text matches every issue.
      const found = own.filter(({ iid, title }) => (id ? `${iid}` === id : title.toLowerCase().includes(words)));
      const described = found.map((issue) => this.#describeIssue(issue));
      if (!id) return page(described, searchParams);
      if (described[0]) return { body: described[0] };
    }
    if (list === "pipelines" && !id) {
      // Pipelines are stored oldest first; `toReversed` copies, so the stored order, on which
      // finding the latest one depends, is left alone.
      const own = this.pipelines.filter((each) => each.project === project).toReversed();
      return page(
        own.map((each) => this.#describePipeline(each)),
        searchParams,
      );
    }
    if (list === "pipelines") {
      const pipeline = this.pipelines.find((each) => each.project === project && `${each.id}` === id);
      if (pipeline && !action) return { body: this.#describePipeline(pipeline) };
      // The played pipelines have no bridges, so this list is empty. Any other action on a
      // pipeline gets its jobs.
      if (pipeline && action === "bridges") return page([], searchParams);
      // The newest come first.
      if (pipeline)
        return page(
          pipeline.jobs.toReversed().map((job) => this.#describeJob(job, pipeline)),
          searchParams,
        );
    }
    if (list === "jobs") {
      const jobs = this.pipelines.filter((each) => each.project === project).flatMap((pipeline) => pipeline.jobs);
      const job = jobs.find((each) => `${each.id}` === id);
      // The trace is answered as plain text, and a job that printed nothing gives an empty one.
      if (job) return { body: job.trace ?? "" };
    }
    return { status: 404, body: { message: "404 Not found" } };
  }

  #list(own: readonly PlayedMergeRequest[], query: URLSearchParams): PlayedAnswer {
    const state = query.get("state") ?? "all";
    const branch = query.get("source_branch");
    const words = query.get("search")?.toLowerCase() ?? "";
    // Conditions that the query leaves out let everything through. The words may stand in the
    // title or the description.
    const found = own.filter(
      (request) =>
        (state === "all" || request.state === state) &&
        (branch === null || request.sourceBranch === branch) &&
        `${request.title}\n${request.description}`.toLowerCase().includes(words),
    );
    // The most recently updated come first; at equal times the higher number does.
    const newest = found.toSorted((one, other) => other.updatedAt.localeCompare(one.updatedAt) || other.iid - one.iid);
    return page(
      newest.map((request) => this.#describeListed(request)),
      query,
    );
  }

  async #create(project: PlayedProject, wanted: Record<string, unknown>): Promise<PlayedAnswer> {
    // The project in the address is the source. A request from a fork is therefore posted to the
    // fork and names its target by number in the body; otherwise the project is its own target.
    const target = this.projects.find(({ id }) => id === wanted["target_project_id"]) ?? project;
    const [sourceBranch, targetBranch] = [String(wanted["source_branch"]), String(wanted["target_branch"])];
    const isSame = (other: PlayedMergeRequest) =>
      other.source === project && other.target === target && other.sourceBranch === sourceBranch;
    // Only an open request stands in the way; a closed or merged one from the same branch allows a
    // new one.
    const before = this.mergeRequests.find((other) => other.state === "opened" && isSame(other));
    if (before) {
      const message = [`Another open merge request already exists for this source branch: !${before.iid}`];
      return { status: 409, body: { message } };
    }
    // Checked here because `open` accepts a missing branch and would leave the commit empty.
    if (!(await this.#findBranch(project, sourceBranch)))
      return { status: 400, body: { message: { source_branch: ["does not exist"] } } };
    const [title, description] = [String(wanted["title"]), (wanted["description"] ?? "") as string];
    // "always" and "default_on" preset squashing; "default_off" does not match the pattern.
    const isSquashed = /always|default_on/.test(target.squashOption);
    const created = { source: project, sourceBranch, targetBranch, title, description, isSquashed };
    return { status: 201, body: await this.#describe(await this.open(target, created)) };
  }

  /**
   * Expects the request to have followed its branch already. An action not handled here, or none,
   * ends in the plain description.
   */
  async #answerFor(
    request: PlayedMergeRequest,
    asked: { method: string; action?: string; wanted: Record<string, unknown>; searchParams: URLSearchParams },
  ): Promise<PlayedAnswer> {
    const { method, action, wanted, searchParams } = asked;
    if (action === "discussions")
      return page(
        request.discussions.map((each) => this.#describeDiscussion(each)),
        searchParams,
      );
    if (action === "approvals") {
      const approved_by = request.approvedBy.map((name) => ({ user: this.#describeUser(name) }));
      return { body: { iid: request.iid, approvals_required: request.target.approvalsRequired, approved_by } };
    }
    if (action === "cancel_merge_when_pipeline_succeeds") {
      if (!request.isAutoMerged) return { status: 406, body: { message: "406 Not Acceptable" } };
      request.isAutoMerged = false;
      return { status: 201, body: { status: "success" } };
    }
    if (action === "merge") return this.#accept(request, wanted);
    // The type check lets false through as well, so squashing can be turned off again.
    if (method === "PUT" && typeof wanted["squash"] === "boolean") request.isSquashed = wanted["squash"];
    return { body: await this.#describe(request) };
  }

  async #accept(request: PlayedMergeRequest, wanted: Record<string, unknown>): Promise<PlayedAnswer> {
    if (!request.target.canMerge) return { status: 401, body: { message: "401 Unauthorized" } };
    // It is kept although the merge may be refused below, and never taken back.
    if (wanted["squash"]) request.isSquashed = true;
    // Refuses the merge when the branch has moved past the commit that the caller names.
    if (wanted["sha"] && wanted["sha"] !== request.sha)
      return { status: 409, body: { message: `SHA does not match HEAD of source branch: ${request.sha}` } };
    const pipeline = this.#findPipeline(request);
    const isRunning = pipeline && describePipelineStatus(pipeline) === "running";
    // While the pipeline runs, a request to merge afterwards only sets the mark, and `endPipeline`
    // merges later. When nothing is running, the same request is judged and merged at once.
    if (wanted["merge_when_pipeline_succeeds"] && isRunning && request.state === "opened") request.isAutoMerged = true;
    else if ((await this.#judge(request)) === "mergeable") await this.merge(request);
    else return { status: 405, body: { message: "405 Method Not Allowed" } };
    // After a merge this describes the request as merged, with "not_open" as its detailed status.
    return { body: await this.#describe(request) };
  }

  #describeIssue({ project, iid, title, description }: PlayedIssue): Partial<gitlab.IssueSchema> {
    const web_url = `https://${this.name}/${project.path}/-/issues/${iid}`;
    const updated_at = "2026-01-01T00:00:00.000Z";
    return { iid, title, description, state: "opened", labels: ["food"], web_url, updated_at };
  }

  #describeJob({ id, name, stage, status, allowFailure = false, duration }: PlayedJob, { project }: PlayedPipeline) {
    const web_url = `https://${this.name}/${project.path}/-/jobs/${id}`;
    return { id, name, stage, status, allow_failure: allowFailure, duration: duration ?? null, web_url };
  }
}

/** A fork's commits come into the target's repository under a name that no person gives. */
function headBranch({ source, target, sourceBranch, iid }: PlayedMergeRequest): string {
  // The number is unique within the target, so two forks with equal branch names do not collide
  // there. A fork that is gone still leads to this name, under which its commits were fetched
  // earlier.
  return source === target ? sourceBranch : `played-merge-request-${iid}`;
}

/**
 * Pages start at 1 and hold 20 entries unless asked otherwise, at most 100. With 45 entries, page
 * 2 ends at 40 and names "3" as the next; page 3 holds the last five and its header is empty,
 * which marks the end.
 */
function page(all: readonly unknown[], query: URLSearchParams): PlayedAnswer {
  const size = Math.min(Number(query.get("per_page") ?? 20), 100);
  const number = Number(query.get("page") ?? 1);
  const next = number * size < all.length ? `${number + 1}` : "";
  return { headers: { "x-next-page": next }, body: all.slice((number - 1) * size, number * size) };
}
