/*
 * Turns GitHub's GraphQL records into the short form used to find requests and the full status
 * shown to clients. Tables translate GitHub's words, and a word that isn't in them gets a cautious
 * default, so new ones don't cause errors. The list of checks is passed in separately from the
 * request, is reduced to the latest run of each check, and is then described one by one.
 */
import { formatDuration } from "../../../../src/base/time-text.ts";
import type { CheckoutPrCheck, CheckoutPrStatus } from "../../../../src/protocol/checkout-records.ts";
import type { FoundRequest } from "../forge-module.ts";
import type { GitHubCheck, GitHubRepository, GitHubRequest, GitHubStatus } from "./answers.ts";

/**
 * Old servers have it only at the commit, so the first commit in the list is the second choice.
 */
const findRollup = ({ statusCheckRollup, commits }: GitHubRequest) =>
  statusCheckRollup ?? commits?.nodes[0]?.commit.statusCheckRollup;

/**
 * Undefined if there is no rollup, or if its checks weren't asked for.
 */
export const findChecks = (request: GitHubRequest) => findRollup(request)?.contexts;

/** `project` is the repository that the request was made in. */
export function describeFound(project: string, request: GitHubRequest): FoundRequest {
  const { number, headRefName, headRefOid: headCommit, title, isDraft, updatedAt, baseRefName } = request;
  const { reviewDecision, mergeable, mergeStateStatus, state } = request;
  // Checks come to an end without a change of the request itself.
  const facts = [
    title,
    state,
    isDraft,
    updatedAt,
    baseRefName,
    headCommit,
    reviewDecision,
    mergeable,
    mergeStateStatus,
  ];
  // JSON keeps the parts apart, so that a title can't run into the next field. A rollup that is
  // missing is written as null, and a change from PENDING to SUCCESS gives a new version even if
  // `updatedAt` stays.
  const version = JSON.stringify([...facts, findRollup(request)?.state]);
  return { project, number, state: readState(state), headRefName, headCommit, version };
}

/**
 * Whatever is neither open nor merged counts as closed.
 */
function readState(state: string): FoundRequest["state"] {
  return state === "OPEN" ? "open" : state === "MERGED" ? "merged" : "closed";
}

/**
 * No decision, or one that isn't listed, ends up as null.
 */
const reviewDecisions: Record<string, string> = {
  APPROVED: "approved",
  CHANGES_REQUESTED: "changes_requested",
  REVIEW_REQUIRED: "pending",
};

/** Of the last commit altogether, and of each service that isn't GitHub's own. */
const checkStates: Record<string, string> = {
  SUCCESS: "success",
  FAILURE: "failure",
  ERROR: "failure",
  PENDING: "pending",
  EXPECTED: "pending",
};

/** Of all that it says in its own words, what this host reads again. */
export interface GitHubFacts {
  mergeStateStatus: string;
}

export function describeStatus(
  repository: GitHubRepository,
  request: GitHubStatus,
  checks: readonly GitHubCheck[],
): CheckoutPrStatus {
  // The default turns only a missing method into null. `allowed` takes the remaining fields, so
  // whatever else is in `repository` is passed on to the client.
  const { nameWithOwner, viewerDefaultMergeMethod = null, ...allowed } = repository;
  const [repoOwner, repoName] = nameWithOwner.split("/");
  const { number, url, title, baseRefName, headRefName, isDraft, mergeable, autoMergeRequest, updatedAt } = request;
  const state = readState(request.state);
  // This gives the overall result, and not the checks listed below. Without a state it is "none",
  // while a state that isn't in the table counts as "pending".
  const rollup = findRollup(request);
  return {
    forge: "github",
    projectPath: nameWithOwner,
    repoOwner,
    repoName,
    number,
    url,
    title,
    state,
    baseRefName,
    headRefName,
    isMerged: state === "merged",
    isDraft,
    mergeable: mergeable === "MERGEABLE" || mergeable === "CONFLICTING" ? mergeable : "UNKNOWN",
    checks: latestOfEach(checks).map(describeCheck),
    checksStatus: rollup?.state ? (checkStates[rollup.state] ?? "pending") : "none",
    reviewDecision: reviewDecisions[request.reviewDecision ?? ""] ?? null,
    forgeSpecific: {
      forge: "github",
      updatedAt,
      mergeStateStatus: request.mergeStateStatus,
      autoMergeRequest: autoMergeRequest && {
        ...autoMergeRequest,
        enabledBy: autoMergeRequest.enabledBy?.login ?? null,
      },
      viewerCanEnableAutoMerge: request.viewerCanEnableAutoMerge,
      viewerCanDisableAutoMerge: request.viewerCanDisableAutoMerge,
      viewerCanMergeAsAdmin: request.viewerCanMergeAsAdmin,
      viewerCanUpdateBranch: request.viewerCanUpdateBranch,
      repository: { ...allowed, viewerDefaultMergeMethod },
      isMergeQueueEnabled: request.isMergeQueueEnabled ?? false,
      isInMergeQueue: request.isInMergeQueue ?? false,
    },
  };
}

/**
 * Empty for a check run that hasn't started. The times are compared as text.
 */
const startOf = (check: GitHubCheck) => (check.kind === "CheckRun" ? check.startedAt : check.createdAt) ?? "";

/** A check that was run again can stand in the list twice. */
function latestOfEach(checks: readonly GitHubCheck[]): GitHubCheck[] {
  // Setting a key again keeps its first place in a map, so a newer run appears where the older one
  // stood.
  const latest = new Map<string, GitHubCheck>();
  for (const check of checks) {
    const isRun = check.kind === "CheckRun";
    const name = isRun ? [check.checkSuite?.workflowRun?.workflow.name, check.name] : [check.context];
    // The workflow is part of the name, so "build" in two workflows stays two checks. The kind
    // keeps a check run apart from a commit status of the same name.
    const key = JSON.stringify([check.kind, ...name]);
    // If a run from 10:00 is known, one from 10:05 takes its place, and one without a time takes
    // the place of either. After that, a run with a time can't replace it. Of two equal times the
    // later in the list wins.
    const other = latest.get(key);
    // One that is yet to start has no time, and is the newest.
    if (!other || !startOf(check) || (startOf(other) && startOf(check) >= startOf(other))) latest.set(key, check);
  }
  return [...latest.values()];
}

/**
 * Conclusions that aren't here, ACTION_REQUIRED among them, leave the check pending.
 */
const conclusions: Record<string, string> = {
  SUCCESS: "success",
  FAILURE: "failure",
  TIMED_OUT: "failure",
  STARTUP_FAILURE: "failure",
  NEUTRAL: "skipped",
  SKIPPED: "skipped",
  CANCELLED: "cancelled",
};

function describeCheck(check: GitHubCheck): CheckoutPrCheck {
  // A commit status has neither a workflow nor a start and end, so name, state and link are all
  // there is to tell.
  if (check.kind === "StatusContext") {
    const { context: name, state, targetUrl: url } = check;
    return { name, status: checkStates[state] ?? "pending", url };
  }
  const { name, conclusion, detailsUrl: url, startedAt, completedAt, checkSuite, databaseId } = check;
  const run = checkSuite?.workflowRun;
  // The conclusion counts only once the run is completed. Until then, and for one that the table
  // lacks, it is "pending".
  const status = (check.status === "COMPLETED" && conclusions[conclusion ?? ""]) || "pending";
  // Fields without a value are left out instead of being null. A finished check that ran from
  // 10:00:00 to 10:01:30 passes 90000 milliseconds to `formatDuration`.
  return {
    name,
    status,
    url,
    ...(run && { workflow: run.workflow.name }),
    ...(run?.databaseId && { workflowRunId: run.databaseId }),
    ...(databaseId && { checkRunId: databaseId }),
    // Clients take it for the time that a pending check has been running: one that waits for somebody is not.
    ...(status !== "pending" &&
      startedAt &&
      completedAt && { duration: formatDuration(Date.parse(completedAt) - Date.parse(startedAt)) }),
    ...(conclusion === "ACTION_REQUIRED" && { traits: ["action_required"] }),
  };
}
