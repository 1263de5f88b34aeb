/*
 * Gathers the details of one check run or one workflow run from GitHub's REST API. Both functions
 * read the run first or beside its jobs, then fetch logs for failed jobs only, through
 * `readFailedJobs`. Lists are kept short, and `truncated` tells the client when something was left
 * out.
 */
import type { z } from "zod";
import type { CheckFailedJob, CheckoutCheckDetails } from "../../../../src/protocol/pull-request-messages.ts";
import { ForgeError } from "../forge-error.ts";
import type { ForgeProgram } from "../forge-program.ts";
import { readLogTail } from "../log-tail.ts";
import { AnnotationsSchema, CheckRunSchema, JobsSchema, RunSchema, type GitHubJob } from "./answers.ts";

/**
 * Fits on one page, so a single request is enough. A run with 120 annotations shows 50 and is
 * marked as truncated.
 */
const mostAnnotations = 50;
/** Of one run, whose logs are fetched. */
const mostFailedJobs = 5;

/** A job that has taken too long is shown as a failure, too. */
const hasFailed = ({ conclusion }: Pick<GitHubJob, "conclusion">) => /^(failure|timed_out)$/.test(conclusion ?? "");

/** `repository` is where it is below the forge's API. */
export async function describeCheckRun(
  program: ForgeProgram,
  repository: string,
  id: number,
): Promise<CheckoutCheckDetails> {
  // Has to come first: its annotation count and its app decide what else is worth asking for.
  const run = await program.read(CheckRunSchema, `${repository}/check-runs/${id}`);
  const { name, status, conclusion, html_url: url, details_url: detailsUrl, output, app } = run;
  const [annotations, failedJobs] = await Promise.all([
    output.annotations_count > 0
      ? program.read(AnnotationsSchema, `${repository}/check-runs/${id}/annotations?per_page=${mostAnnotations}`)
      : [],
    // A check of GitHub's own CI and its job have the same id.
    app?.slug === "github-actions" && hasFailed(run) ? readFailedJobs(program, repository, [run]) : [],
  ]);
  const { title, summary, text } = output;
  return {
    checkRunId: id,
    name,
    status,
    conclusion,
    url,
    detailsUrl,
    output: { title, summary, text },
    annotations: annotations.map(describeAnnotation),
    failedJobs,
    truncated: output.annotations_count > annotations.length,
  };
}

export async function describeWorkflowRun(
  program: ForgeProgram,
  repository: string,
  id: number,
): Promise<CheckoutCheckDetails> {
  // Only the latest attempt's jobs are read, up to 100 of them, so a job that failed earlier and
  // passed when run again doesn't count as failed.
  const [run, { jobs }] = await Promise.all([
    program.read(RunSchema, `${repository}/actions/runs/${id}`),
    program.read(JobsSchema, `${repository}/actions/runs/${id}/jobs?filter=latest&per_page=100`),
  ]);
  const failed = jobs.filter(hasFailed);
  // The run's id stands in both id fields, and annotations are empty because they belong to single
  // checks. With 7 failed jobs, the first 5 get their logs and `truncated` is true.
  return {
    checkRunId: id,
    workflowRunId: id,
    name: run.name ?? "",
    status: run.status,
    conclusion: run.conclusion,
    url: run.html_url,
    annotations: [],
    failedJobs: await readFailedJobs(program, repository, failed.slice(0, mostFailedJobs)),
    truncated: failed.length > mostFailedJobs,
  };
}

/**
 * The logs are fetched side by side, and the results keep the order of `jobs`.
 */
const readFailedJobs = (program: ForgeProgram, repository: string, jobs: readonly GitHubJob[]) =>
  Promise.all(
    jobs.map(async ({ id, name, status, conclusion, html_url: url }): Promise<CheckFailedJob> => {
      const job = { jobId: id, name, status, conclusion, url };
      try {
        const { text } = await program.ask({ path: `${repository}/actions/jobs/${id}/logs` });
        return { ...job, ...readLogTail(text) };
      } catch (error) {
        // Logs are gone after some months, and all else can be told without them.
        if (error instanceof ForgeError) return job;
        // Anything but a `ForgeError` makes the whole description fail.
        throw error;
      }
    }),
  );

type Annotation = z.infer<typeof AnnotationsSchema>[number];
/**
 * The protocol has optional fields where GitHub sends null, so null becomes undefined.
 */
const describeAnnotation = ({ path, ...annotation }: Annotation): CheckoutCheckDetails["annotations"][number] => ({
  path,
  startLine: annotation.start_line,
  endLine: annotation.end_line,
  annotationLevel: annotation.annotation_level ?? undefined,
  message: annotation.message ?? undefined,
  title: annotation.title ?? undefined,
  rawDetails: annotation.raw_details ?? undefined,
});
