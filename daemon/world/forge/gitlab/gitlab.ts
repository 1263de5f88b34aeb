/*
 * Answers what is asked about projects, merge requests, pipelines and issues by calling GitLab's
 * REST paths through a ForgeProgram, and maps the answers to shapes that don't depend on the
 * forge. Longer lists go through #readPages, which stops after a set number of pages and tells
 * whether anything was left. The calls share caches that live as long as the connection:
 * readRequest notes in which project a pipeline runs, so that a later readCheckDetails finds it,
 * and findRequests refreshes the pipeline states that go into a version while a request is open.
 * Both ways to merge go through #accept, which reads project and request afresh before it changes
 * anything.
 */
import { z } from "zod";
import { LRUCache } from "../../../../src/base/lru-cache.ts";
import type {
  CheckFailedJob,
  CheckoutCheckDetails,
  ForgeSearchItem,
  PullRequestTimelineItem,
} from "../../../../src/protocol/pull-request-messages.ts";
import { recordList } from "../../../../src/protocol/record-list.ts";
import { findIfThere } from "../forge-error.ts";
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
import type { ForgeCall, ForgeProgram } from "../forge-program.ts";
import { readLogTail } from "../log-tail.ts";
import { nameStrangersBranch } from "../strangers-branch.ts";
import { describeDiscussions } from "./describe-discussions.ts";
import { describePipeline } from "./describe-pipeline.ts";
import { describeRequest, describeState } from "./describe-request.ts";
import {
  ApprovalsSchema,
  DiscussionSchema,
  IssueSchema,
  JobSchema,
  ListedRequestSchema,
  MergeRequestSchema,
  PipelineSchema,
  ProjectSchema,
  type GitLabProject,
  type Issue,
  type Job,
  type ListedRequest,
  type MergeRequest,
} from "./gitlab-records.ts";
import { KnownRequests } from "./known-requests.ts";
import { explainRefusedMerge, requireMethod } from "./merge-refusals.ts";

/** A project is one name in a path, with all its groups. */
const toPath = (project: string | number) => `projects/${encodeURIComponent(project)}`;
/**
 * The slashes of a project's path are escaped: group/app with number 7 gives
 * projects/group%2Fapp/merge_requests/7.
 */
const toRequestPath = ({ project, number }: RequestPlace) => `${toPath(project)}/merge_requests/${number}`;

/** Of so many failed jobs the last lines are read. */
const mostLogs = 5;

/** One site that speaks GitLab's language. */
export class GitLab implements ForgeConnection {
  readonly #program: ForgeProgram;
  /** By path and by id: neither changes often, and a request names a fork by its id only. */
  readonly #projects = new LRUCache<string | number, GitLabProject>(500);
  /**
   * By the path of the project that is asked. Each entry has to outlive a call, since it asks only
   * for what changed after its last look.
   */
  readonly #requests = new Map<string, KnownRequests>();
  /** What was last heard of the pipelines, by their commit and by their ref. */
  readonly #pipelines = new LRUCache<string, string>(5000);
  /** By pipeline: the project in which it runs, which can be a fork. */
  readonly #pipelineProjects = new LRUCache<number, number>(500);
  /** By job: the end of its log. One that has failed prints no more. */
  readonly #logs = new LRUCache<number, Pick<CheckFailedJob, "logTail" | "logTruncated">>(50);

  constructor(program: ForgeProgram) {
    this.#program = program;
  }

  /**
   * GitLab keeps this ref in the project that a request is for, so the commits of a fork can be
   * fetched without access to the fork.
   */
  requestRef(number: number): string {
    return `refs/merge-requests/${number}/head`;
  }

  /**
   * Asks GitLab each time, even for a cached project, and so renews what #findProject gives
   * afterwards.
   */
  async readProject(project: string): Promise<ProjectDetails> {
    const { path_with_namespace, forked_from_project, default_branch } = await this.#readProject(project);
    return {
      project: path_with_namespace,
      parent: forked_from_project?.path_with_namespace ?? null,
      defaultBranch: default_branch ?? "",
    };
  }

  async findRequests(project: string, branches: readonly string[]): Promise<FoundRequest[]> {
    const own = await this.#findProject(project);
    // GitLab lists a request under the project that it is for, so those of a fork are looked up in
    // its parent too. Without a parent, flat() drops the empty list and one place is left.
    const places = [own.path_with_namespace, own.forked_from_project?.path_with_namespace ?? []].flat();
    const found = await Promise.all(
      places.map(async (place) => {
        // There is no await between this lookup and the set below, so calls that overlap share one
        // KnownRequests for a place.
        const known = this.#requests.get(place) ?? new KnownRequests((...asked) => this.#listRequests(place, ...asked));
        this.#requests.set(place, known);
        const requests = await known.find(branches);
        return requests.map((request) => ({ request, place }));
      }),
    );
    // Every fork can have a branch of the same name.
    const ownOnes = found.flat().filter(({ request }) => request.source_project_id === own.id);
    // Has to come before #describeFound, which takes the pipelines' states from the cache. With no
    // open request the call is spared.
    if (ownOnes.some(({ request }) => describeState(request.state) === "open")) await this.#lookAtPipelines(own);
    // These times are ISO text, which sorts by time when it is compared as text.
    const newest = ownOnes.toSorted((one, other) => other.request.created_at.localeCompare(one.request.created_at));
    return newest.map(({ request, place }) => this.#describeFound(request, place));
  }

  async readRequest(place: RequestPlace): Promise<RequestDetails> {
    const [request, approvals] = await Promise.all([this.#readRequest(place), this.#readApprovals(place)]);
    const { head_pipeline, target_project_id } = request;
    // The pipeline of a fork's request can run in the fork, where alone its jobs can be read.
    // Where GitLab names no project, the one that the request is for is taken.
    if (head_pipeline) this.#pipelineProjects.set(head_pipeline.id, head_pipeline.project_id ?? target_project_id);
    return describeRequest(request, this.#describeFound(request, place.project), approvals);
  }

  async readTimeline(place: RequestPlace): Promise<{ items: PullRequestTimelineItem[]; truncated: boolean }> {
    // Ten pages of 100 are the bound, so a request with more than 1000 discussions is reported as
    // truncated.
    const [request, { records, isWhole }] = await Promise.all([
      this.#readRequest(place),
      this.#readPages(DiscussionSchema, `${toRequestPath(place)}/discussions?per_page=100`, 10),
    ]);
    return { items: describeDiscussions(records, request), truncated: !isWhole };
  }

  /** A merge request has one check, its pipeline. */
  async readCheckDetails(
    project: string,
    { checkRunId, workflowRunId }: { checkRunId?: number; workflowRunId?: number },
  ): Promise<CheckoutCheckDetails> {
    const id = checkRunId ?? workflowRunId ?? 0;
    // A pipeline that readRequest hasn't noted, or that has dropped out of the cache, is looked
    // for in the project that was asked about. toPath takes the numeric id as well as the path.
    const place = toPath(this.#pipelineProjects.get(id) ?? project);
    const path = `${place}/pipelines/${id}`;
    // The pipeline and its jobs are required, and if either can't be read the whole call fails.
    // The bridges may be absent.
    const [pipeline, jobs, bridges] = await Promise.all([
      this.#program.read(PipelineSchema, path),
      this.#readPages(JobSchema, `${path}/jobs?per_page=100`, 5),
      // They start other pipelines, and stand among the jobs.
      findIfThere(this.#readPages(JobSchema, `${path}/bridges?per_page=100`, 1)),
    ]);
    // The newest come first.
    const all = [...jobs.records, ...(bridges?.records ?? [])].toSorted((one, other) => one.id - other.id);
    // Taken from the jobs alone, still in GitLab's order. Bridges are left out, so no log is asked
    // for them.
    const failed = jobs.records.filter(({ status }) => status === "failed");
    // Of seven failed jobs, those at index 0 to 4 get a log, and the last two are given with name,
    // status and link only.
    const failedJobs = await Promise.all(failed.map((job, index) => this.#readFailedJob(place, job, index < mostLogs)));
    return describePipeline(pipeline, all, { failedJobs, truncated: !jobs.isWhole });
  }

  /**
   * Each kind is asked for the full limit, because the newest may all be of one kind. With a limit
   * of 20, up to 40 items are sorted together and 20 are kept.
   */
  async search(project: string, { text, limit, kinds }: ForgeSearch): Promise<ForgeSearchItem[]> {
    const parameters = new URLSearchParams({ state: "all", order_by: "updated_at", per_page: `${limit}` });
    // Text of nothing but spaces sends no search, which lists what was updated last.
    if (text.trim()) parameters.set("search", text.trim());
    // A kind that isn't wanted becomes false here instead of a promise, and the code below takes
    // that for an empty list.
    const [issues, requests] = await Promise.all([
      kinds.includes("issue") && this.#readPages(IssueSchema, `${toPath(project)}/issues?${parameters}`, 1),
      kinds.includes("change_request") &&
        this.#readPages(ListedRequestSchema, `${toPath(project)}/merge_requests?${parameters}`, 1),
    ]);
    const items = [
      ...(issues ? issues.records.map((issue) => describeIssue(issue, project)) : []),
      ...(await Promise.all((requests ? requests.records : []).map((request) => this.#describeHit(request, project)))),
    ];
    // Whichever kind: the person looks for what is new.
    return items.toSorted((one, other) => (other.updatedAt ?? "").localeCompare(one.updatedAt ?? "")).slice(0, limit);
  }

  /**
   * GitLab counts issues and merge requests separately, so one number can give two items, the
   * request first.
   */
  async findByNumber(project: string, number: number, kinds: ForgeSearch["kinds"]): Promise<ForgeSearchItem[]> {
    const [request, issue] = await Promise.all([
      kinds.includes("change_request") ? findIfThere(this.#readRequest({ project, number })) : undefined,
      kinds.includes("issue")
        ? findIfThere(this.#program.read(IssueSchema, `${toPath(project)}/issues/${number}`))
        : undefined,
    ]);
    return [
      ...(request ? [await this.#describeHit(request, project)] : []),
      ...(issue ? [describeIssue(issue, project)] : []),
    ];
  }

  async create(project: string, { headProject, head, base, title, body }: NewRequest) {
    // One from a fork is made there, and says whom it asks.
    const target = headProject === project ? undefined : await this.#findProject(project);
    // Sent to the project that holds the branch. The other project is named by its numeric id,
    // which is why it had to be looked up.
    const created = await this.#program.read(MergeRequestSchema, {
      method: "POST",
      path: `${toPath(headProject)}/merge_requests`,
      body: {
        source_branch: head,
        target_branch: base,
        title,
        description: body,
        ...(target && { target_project_id: target.id }),
      },
    });
    return { number: created.iid, url: created.web_url };
  }

  merge(place: RequestPlace, wanted: WantedMerge): Promise<void> {
    return this.#accept(place, wanted, {});
  }

  /** Without a pipeline that is at work, GitLab merges at once. */
  mergeWhenReady(place: RequestPlace, wanted: WantedMerge): Promise<void> {
    return this.#accept(place, wanted, { merge_when_pipeline_succeeds: true });
  }

  async cancelMerge(place: RequestPlace): Promise<void> {
    const path = `${toRequestPath(place)}/cancel_merge_when_pipeline_succeeds`;
    try {
      await this.#program.ask({ method: "POST", path });
    } catch (error) {
      // A refusal doesn't matter if the request isn't waiting to be merged, as when somebody else
      // has cancelled it already. The first error is thrown only while it still waits; if this
      // read fails, its own error is thrown.
      const request = await this.#readRequest(place);
      if (request.merge_when_pipeline_succeeds) throw error;
    }
  }

  async #accept(place: RequestPlace, { method, commit }: WantedMerge, more: object): Promise<void> {
    const path = toRequestPath(place);
    // Reads the project itself and not through #findProject, since the cached settings for merging
    // could be out of date.
    const [project, request] = await Promise.all([this.#readProject(place.project), this.#readRequest(place)]);
    // Throws before anything is sent that changes the request.
    requireMethod(project, method);
    const squash = method === "squash";
    // A wish to squash stays in the request, and is taken back only by changing that.
    if (request.squash && !squash) await this.#program.ask({ method: "PUT", path, body: { squash } });
    try {
      // GitLab merges only if the head of the request is still this commit. Otherwise it answers
      // 409, which explainRefusedMerge turns into "moved", so commits that the person hasn't seen
      // aren't merged.
      await this.#program.ask({ method: "PUT", path: `${path}/merge`, body: { sha: commit, squash, ...more } });
    } catch (error) {
      // The request is read again only for the statuses that need a reason, and then shows why
      // GitLab refused just now.
      throw await explainRefusedMerge(error, () => this.#readRequest(place));
    }
  }

  /** Nothing of a request changes when its pipeline does, so this tells which are worth reading again. */
  async #lookAtPipelines({ id }: GitLabProject): Promise<void> {
    const path = `${toPath(id)}/pipelines?order_by=updated_at&per_page=100`;
    const latest = await findIfThere(this.#readPages(PipelineSchema, path, 1));
    // The last updated come first, so they are reversed for the newest to be written last. If
    // pipeline 12 is running and the older 11 failed on the same commit, "11 failed" is
    // overwritten by "12 running".
    for (const { id: number, status, sha, ref } of latest?.records.toReversed() ?? []) {
      // The number is part of the value, so a new pipeline shows even when its status equals that
      // of the one before.
      if (sha) this.#pipelines.set(sha, `${number} ${status}`);
      // Some run on what the merge would give, which is another commit.
      if (ref?.startsWith("refs/merge-requests/")) this.#pipelines.set(`${id} ${ref}`, `${number} ${status}`);
    }
  }

  #describeFound(request: ListedRequest, project: string): FoundRequest {
    const { iid, sha, source_project_id, source_branch, state, updated_at } = request;
    const refs = [`refs/merge-requests/${iid}/head`, `refs/merge-requests/${iid}/merge`];
    // These have to be spelled just as #lookAtPipelines writes them, with the project's id, a
    // space and the ref. Otherwise a pipeline on a merge result wouldn't change the version.
    const keys = [sha ?? "", ...refs.map((ref) => `${source_project_id} ${ref}`)];
    // The version is only to be compared with an earlier one. A pipeline that isn't in the cache
    // leaves its place empty, so the version also changes when one is first heard of.
    return {
      project,
      number: iid,
      state: describeState(state),
      headRefName: source_branch,
      headCommit: sha ?? "",
      version: [state, sha, updated_at, ...keys.map((key) => this.#pipelines.get(key))].join(" "),
    };
  }

  #readRequest(place: RequestPlace): Promise<MergeRequest> {
    return this.#program.read(MergeRequestSchema, toRequestPath(place));
  }

  async #readApprovals(place: RequestPlace) {
    // Where approvals can't be found, none are required and none given, and the request can still
    // be shown.
    const found = await findIfThere(this.#program.read(ApprovalsSchema, `${toRequestPath(place)}/approvals`));
    return { required: found?.approvals_required ?? 0, given: found?.approved_by?.length ?? 0 };
  }

  async #readProject(project: string | number): Promise<GitLabProject> {
    const found = await this.#program.read(ProjectSchema, toPath(project));
    // Also kept under the name that was asked for, which may differ from the path in the answer;
    // without it the next lookup by that name would miss.
    for (const key of [project, found.id, found.path_with_namespace]) this.#projects.set(key, found);
    return found;
  }

  async #findProject(project: string | number): Promise<GitLabProject> {
    // What is cached may be old. That does for ids, paths and parents, which is all that is taken
    // from it here.
    return this.#projects.get(project) ?? this.#readProject(project);
  }

  /** The path of the repository that a request comes from; null when that is gone, or hidden. */
  async #findSource({ source_project_id: id }: ListedRequest): Promise<string | null> {
    return (id && (await findIfThere(this.#findProject(id)))?.path_with_namespace) || null;
  }

  async #listRequests(project: string, parameters: Record<string, string>, mostPages: number) {
    // The given parameters come last and win over the defaults. All states are asked for, so that
    // a request that was merged or closed shows up as a change.
    const query = new URLSearchParams({ state: "all", order_by: "updated_at", per_page: "100", ...parameters });
    const path = `${toPath(project)}/merge_requests?${query}`;
    const { records: requests, isWhole } = await this.#readPages(ListedRequestSchema, path, mostPages);
    return { requests, isWhole };
  }

  /**
   * The path must already have a query, because the page is added with an ampersand.
   */
  async #readPages<Schema extends z.ZodType>(schema: Schema, path: string, mostPages: number) {
    const records: z.infer<Schema>[] = [];
    for (let page = "1", count = 0; page; count++) {
      // Reached only when GitLab has named a further page. With a bound of 1 and a next page "2",
      // one call is made and the list is reported as not whole.
      if (count === mostPages) return { records, isWhole: false };
      const call: ForgeCall = { path: `${path}&page=${page}` };
      const { text, headers } = await this.#program.ask(call);
      records.push(...this.#program.parse(recordList(schema), text));
      // On the last page this header is empty, which ends the loop; a missing one does the same.
      page = headers.get("x-next-page") ?? "";
    }
    return { records, isWhole: true };
  }

  async #readFailedJob(project: string, job: Job, hasLog: boolean): Promise<CheckFailedJob> {
    const { id: jobId, name, status, web_url: url } = job;
    const described = { jobId, name, status, url };
    if (!hasLog) return described;
    const known = this.#logs.get(jobId);
    if (known) return { ...described, ...known };
    // It may be deleted, or too long to be read; the job has failed all the same.
    const log = await this.#program.ask({ path: `${project}/jobs/${jobId}/trace` }).catch(() => undefined);
    if (!log) return described;
    const tail = readLogTail(log.text);
    // Only a log that was read is kept, so one that couldn't be had is asked for again next time.
    this.#logs.set(jobId, tail);
    return { ...described, ...tail };
  }

  async #describeHit(request: ListedRequest, project: string): Promise<ForgeSearchItem> {
    const { iid, source_project_id, target_project_id, source_branch, target_branch } = request;
    const isStrangers = source_project_id !== target_project_id;
    // Null when the fork can't be found; then the owner below is undefined, and
    // nameStrangersBranch has to do without it.
    const source = isStrangers ? await this.#findSource(request) : undefined;
    // Drops the project's own name and keeps all groups: a/b/app gives a/b.
    const owner = source?.split("/").slice(0, -1).join("/");
    return {
      ...describeItem(request, project),
      kind: "change_request",
      number: iid,
      state: describeState(request.state),
      baseRefName: target_branch,
      headRefName: isStrangers ? nameStrangersBranch(owner, source_branch) : source_branch,
    };
  }
}

/**
 * Serves merge requests too, which have these same fields. Without a time updatedAt is left out,
 * and search sorts the item last.
 */
const describeItem = ({ title, web_url, description, labels, updated_at }: Issue, project: string) => ({
  forge: "gitlab",
  title,
  url: web_url,
  body: description ?? null,
  labels,
  projectPath: project,
  ...(updated_at && { updatedAt: updated_at }),
});

/**
 * GitLab says "opened" where the shared shape says "open"; other states pass unchanged.
 */
const describeIssue = (issue: Issue, project: string): ForgeSearchItem => ({
  ...describeItem(issue, project),
  kind: "issue",
  number: issue.iid,
  state: issue.state === "opened" ? "open" : issue.state,
});
