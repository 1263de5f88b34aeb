/*
 * Turns a pipeline record and its jobs into the details that clients show for a check.
 * describePipeline groups the jobs by stage; each group goes to describeStageStatus for one common
 * status, and its jobs go one by one through describeJob. The failed jobs and the truncated mark
 * are passed through as the caller gives them, so nothing here asks the site.
 */
import type {
  CheckFailedJob,
  CheckoutCheckDetails,
  CheckPipelineJob,
} from "../../../../src/protocol/pull-request-messages.ts";
import type { Job, Pipeline } from "./gitlab-records.ts";

/** GitLab tells it of a whole pipeline only. This is how it judges a stage. */
function describeStageStatus(jobs: readonly Job[]): string {
  // Takes the sting out of optional jobs before the stage is judged: an optional manual job counts
  // as skipped, an optional failed one as success.
  const statuses = jobs.map(({ status, allow_failure }) => {
    if (!allow_failure) return status;
    // Nobody has to start it, and nobody minds that it failed.
    return status === "manual" ? "skipped" : /^(failed|canceled)$/.test(status) ? "success" : status;
  });
  // True for an empty list as well, but describePipeline takes its stage names from the jobs, so
  // each stage has at least one.
  const isOnly = (...some: string[]) => statuses.every((status) => some.includes(status));
  // The order of these tests matters, as later ones admit what earlier ones have caught: skipped
  // jobs alone would pass the next test too, and be called a success.
  if (isOnly("skipped")) return "skipped";
  if (isOnly("success", "skipped")) return "success";
  if (isOnly("created", "success")) return "created";
  if (isOnly("success", "skipped", "canceled")) return "canceled";
  if (isOnly("pending", "created", "skipped")) return "pending";
  if (statuses.some((status) => status === "running" || status === "pending")) return "running";
  const waiting = ["waiting_for_resource", "manual", "scheduled", "preparing"];
  // The order of the list above decides, not that of the jobs. Past it, "created" beside "failed"
  // gives "running", and "success" beside "failed" gives "failed".
  return waiting.find((status) => statuses.includes(status)) ?? (statuses.includes("created") ? "running" : "failed");
}

const describeJob = ({ id, name, stage, status, web_url, allow_failure, duration }: Job): CheckPipelineJob => ({
  id,
  name,
  stage,
  status,
  rawStatus: status,
  url: web_url ?? null,
  allowFailure: allow_failure ?? false,
  durationSeconds: duration ?? null,
});

/** The jobs come in the order of their stages. */
export function describePipeline(
  pipeline: Pipeline,
  jobs: readonly Job[],
  { failedJobs, truncated }: { failedJobs: CheckFailedJob[]; truncated: boolean },
): CheckoutCheckDetails {
  const { id, status, web_url: url = null, ref = null, sha = null } = pipeline;
  // A Set keeps the order in which names first came, so the stages stay in the order of the jobs.
  const stages = [...new Set(jobs.map(({ stage }) => stage))];
  return {
    checkRunId: id,
    name: "Pipeline",
    status,
    url,
    annotations: [],
    failedJobs,
    truncated,
    pipeline: {
      id,
      status,
      rawStatus: status,
      url,
      ref,
      sha,
      stages: stages.map((name) => {
        const own = jobs.filter(({ stage }) => stage === name);
        return { name, status: describeStageStatus(own), jobs: own.map(describeJob) };
      }),
    },
  };
}
