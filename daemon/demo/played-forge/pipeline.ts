import { isPipelineActiveStatus } from "../../../src/protocol/forge-statuses.ts";
import type { CheckPipeline, CheckPipelineJob } from "../../../src/protocol/pull-request-messages.ts";

/** A job takes as long as clients wait until they look again. */
const JOB_SECONDS = 15;

/** Each job that is allowed to fail does, so that one can see what the app makes of it. */
const end = (job: CheckPipelineJob): CheckPipelineJob => ({
  ...job,
  status: job.allowFailure ? "failed" : "success",
  durationSeconds: JOB_SECONDS,
});

/** The job at work ends, and the next one begins. Those that wait for a person go on waiting. */
export function moveOn(pipeline: CheckPipeline): CheckPipeline {
  const jobs = pipeline.stages.flatMap((stage) => stage.jobs);
  const next = jobs.find(({ status }) => status === "pending");
  const move = (job: CheckPipelineJob) => {
    if (job.status === "running") return end(job);
    return job === next ? { ...job, status: "running" } : job;
  };
  const stages = pipeline.stages.map((stage) => {
    const moved = stage.jobs.map(move);
    return { ...stage, jobs: moved, status: describeStage(moved) };
  });
  return {
    ...pipeline,
    stages,
    status: stages.some(({ status }) => isPipelineActiveStatus(status)) ? "running" : "success",
  };
}

function describeStage(jobs: readonly CheckPipelineJob[]): string {
  if (jobs.some(({ status }) => status === "running")) return "running";
  if (jobs.some(({ status }) => status === "pending")) return "pending";
  return jobs.every(({ status }) => status === "manual") ? "manual" : "success";
}
