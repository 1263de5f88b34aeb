/*
 * Translates a merge request into the status that clients show, together with two flags on whether
 * it is still changing and whether it waits to be merged. describeRequest takes the raw record,
 * the request as it was found and the approvals, and works on them without asking the site. The
 * newest pipeline becomes the only check, and the overall check status is derived from that check
 * rather than from the pipeline again.
 */
import type { CheckoutPrStatus } from "../../../../src/protocol/checkout-records.ts";
import { isPipelineActiveStatus } from "../../../../src/protocol/forge-statuses.ts";
import type { FoundRequest, RequestDetails } from "../forge-module.ts";
import type { MergeRequest, Pipeline } from "./gitlab-records.ts";

export interface Approvals {
  required: number;
  given: number;
}

/** "locked" is one that is just being merged. */
export function describeState(state: string): FoundRequest["state"] {
  return state === "merged" || state === "closed" ? state : "open";
}

/** It is finding out whether the request can be merged. */
const atThought = new Set(["unchecked", "checking", "preparing", "approvals_syncing"]);

/**
 * The final statuses only. Whatever else comes, such as "running" or an empty status, ends up as
 * "pending" in describePipeline.
 */
const checkStatuses = new Map([
  ["success", "success"],
  ["failed", "failure"],
  ["canceled", "cancelled"],
  ["skipped", "skipped"],
]);

export function describeRequest(request: MergeRequest, found: FoundRequest, approvals: Approvals): RequestDetails {
  const { head_pipeline: pipeline, detailed_merge_status: detailed, merge_status } = request;
  // The detailed status decides when there is one. Otherwise the older field does, where
  // "unchecked" and "checking" both hold "check". If both are missing, the request counts as
  // checked.
  const isChecked = detailed ? !atThought.has(detailed) : !/check/.test(merge_status ?? "");
  const isConflicting = request.has_conflicts === true || detailed === "conflict";
  // For "team/tools/supper" the owner becomes "tools" and the name "supper", while projectPath
  // keeps the whole path.
  const steps = found.project.split("/");
  const checks = pipeline ? [describePipeline(pipeline)] : [];
  // The overall status knows fewer words than a single check: a cancelled pipeline counts as a
  // failure, and a skipped one as no checks at all.
  const checksStatus = checks[0]?.status.replace("cancelled", "failure").replace("skipped", "none") ?? "none";
  const status: CheckoutPrStatus = {
    forge: "gitlab",
    number: request.iid,
    url: request.web_url,
    title: request.title,
    state: found.state,
    isMerged: found.state === "merged",
    isDraft: request.draft === true,
    baseRefName: request.target_branch,
    headRefName: request.source_branch,
    projectPath: found.project,
    // Clients ask for checks by both, and neither may have a slash in it: the last group has to do.
    repoOwner: steps.at(-2) ?? "",
    repoName: steps.at(-1) ?? "",
    mergeable: isConflicting ? "CONFLICTING" : isChecked ? "MERGEABLE" : "UNKNOWN",
    checks,
    checksStatus,
    reviewDecision: decide(request, approvals),
    forgeSpecific: {
      forge: "gitlab",
      detailedMergeStatus: detailed ?? null,
      mergeStatus: merge_status ?? null,
      hasConflicts: request.has_conflicts ?? false,
      blockingDiscussionsResolved: request.blocking_discussions_resolved ?? true,
      approvalsRequired: approvals.required,
      approvalsGiven: approvals.given,
      pipelineStatus: pipeline?.status ?? null,
      pipelineId: pipeline?.id ?? null,
      pipelineUrl: pipeline?.web_url ?? null,
      mergeWhenPipelineSucceeds: request.merge_when_pipeline_succeeds ?? false,
      updatedAt: request.updated_at ?? null,
    },
  };
  // describeState gives "open" for "locked", so a request that is being merged can still pass the
  // test for open ones below and count as changing.
  const isBusy = !isChecked || request.state === "locked" || request.rebase_in_progress === true;
  const isChanging = found.state === "open" && (isBusy || isPipelineActiveStatus(pipeline?.status ?? ""));
  const isWaitingToMerge = found.state === "open" && request.merge_when_pipeline_succeeds === true;
  return { found, status, isChanging, isWaitingToMerge };
}

/** The request shows its newest pipeline as one check; its jobs are told when somebody looks at them. */
function describePipeline({ id, status, web_url }: Pipeline): CheckoutPrStatus["checks"][number] {
  // False when no person is needed, and spreading false adds no field.
  const waitsForPerson = status === "manual" && { traits: ["manual", "action_required"] };
  return {
    name: "Pipeline",
    status: checkStatuses.get(status) ?? "pending",
    url: web_url ?? null,
    checkRunId: id,
    ...waitsForPerson,
  };
}

/**
 * Requested changes win over any number of approvals. With none required the answer is null, even
 * if somebody approved. With two required, one given is "pending" and two are "approved".
 */
function decide({ detailed_merge_status }: MergeRequest, { required, given }: Approvals): string | null {
  if (detailed_merge_status === "requested_changes") return "changes_requested";
  if (required === 0) return null;
  return given < required ? "pending" : "approved";
}
