/*
 * Reduces the words a GitLab pipeline uses for its state to four check outcomes, and turns raw
 * merge facts into small summaries. Classifying one job and counting many go through the same
 * conversion, so a job is judged alike alone and in a total. The summaries of pipeline and
 * approvals are plain functions of the facts passed in.
 */
import {
  classifyCheck,
  countCheckPresentations,
  type CheckPresentation,
  type CheckPresentationCounts,
  type ClassifiedCheck,
} from "@/replica/checkout/check-presentation";

type CheckStatus = "success" | "failure" | "skipped" | "pending";
const statuses = new Map<string, CheckStatus>([
  ["success", "success"],
  ["passed", "success"],
  ["failed", "failure"],
  ["canceled", "skipped"],
  ["cancelled", "skipped"],
  ["skipped", "skipped"],
]);

export function mapPipelineStatus(status: string): CheckStatus {
  // A word missing from the table, such as "running", counts as pending rather than as a failure.
  return statuses.get(status) ?? "pending";
}

interface Job {
  status: string;
  /** The pipeline goes on without it. */
  allowFailure: boolean;
}

function toCheck({ status: rawStatus, allowFailure }: Job): ClassifiedCheck {
  const status = mapPipelineStatus(rawStatus);
  // Tested on the raw word, because after mapping "manual" can't be told from other pending
  // states. Where the job may not fail, it is also marked as waiting for someone.
  if (rawStatus === "manual") return { status, traits: allowFailure ? ["manual"] : ["manual", "action_required"] };
  // A tolerated failure keeps the status "failure"; the trait is what tells it from a real one.
  return { status, traits: status === "failure" && allowFailure ? ["warning"] : [] };
}

export function classifyGitlabPipelineJob(job: Job): CheckPresentation {
  return classifyCheck(toCheck(job));
}

export function countGitlabPipelineJobs(jobs: readonly Job[]): CheckPresentationCounts {
  return countCheckPresentations(jobs.map(toCheck));
}

interface PipelineFacts {
  pipelineId: number | null;
  pipelineStatus: string | null;
  pipelineUrl: string | null;
}

/** Null without a pipeline. */
export function deriveGitlabPipelineSummary({ pipelineId, pipelineStatus, pipelineUrl }: PipelineFacts) {
  if (pipelineId === null) return null;
  const rawStatus = pipelineStatus ?? "";
  return { id: pipelineId, status: mapPipelineStatus(rawStatus), rawStatus, url: pipelineUrl };
}

interface ApprovalFacts {
  approvalsRequired: number;
  approvalsGiven: number;
}

/** Null where no approval is required. */
export function deriveGitlabApprovals({ approvalsRequired: required, approvalsGiven: given }: ApprovalFacts) {
  // The given number isn't capped: 3 approvals where 2 are required come out as given 3, required
  // 2.
  return required > 0 ? { given, required } : null;
}
