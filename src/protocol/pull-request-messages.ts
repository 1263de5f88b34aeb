import { z } from "zod";
import { isRecord } from "../base/is-record.ts";
import { CheckoutErrorSchema, ForgeAuthStateSchema, ShownCheckoutSchema } from "./checkout-records.ts";
import { envelope, request, response } from "./message.ts";

// Some operations exist twice: the "forge" form serves every forge, the "github" form is what older daemons know.

const cwd = z.string();
/** Of what changes a checkout or its change request. */
const place = { cwd, shown: ShownCheckoutSchema.optional() };
const error = CheckoutErrorSchema.nullable();
const textOrNull = z.string().nullable().default(null);

const MergeMethodSchema = z.enum(["merge", "squash", "rebase"]);
export type MergeMethod = z.infer<typeof MergeMethodSchema>;

// Checks

export const CheckAnnotationSchema = z.object({
  path: z.string().optional(),
  startLine: z.number().optional(),
  endLine: z.number().optional(),
  annotationLevel: z.string().optional(),
  message: z.string().optional(),
  title: z.string().optional(),
  rawDetails: z.string().optional(),
});
export type CheckAnnotation = z.infer<typeof CheckAnnotationSchema>;

export const CheckFailedJobSchema = z.object({
  jobId: z.number(),
  name: z.string(),
  status: z.string().nullish(),
  conclusion: z.string().nullish(),
  url: z.string().nullish(),
  logTail: z.string().optional(),
  logTruncated: z.boolean().optional(),
});
export type CheckFailedJob = z.infer<typeof CheckFailedJobSchema>;

export const CheckPipelineJobSchema = z.object({
  id: z.number(),
  name: z.string(),
  stage: z.string(),
  status: z.string(),
  /** The forge's own word for it. */
  rawStatus: z.string().optional(),
  url: textOrNull,
  allowFailure: z.boolean().default(false),
  durationSeconds: z.number().nullable().default(null),
});
export type CheckPipelineJob = z.infer<typeof CheckPipelineJobSchema>;

export const CheckPipelineStageSchema = z.object({
  name: z.string(),
  status: z.string(),
  jobs: z.array(CheckPipelineJobSchema).default([]),
});
export type CheckPipelineStage = z.infer<typeof CheckPipelineStageSchema>;

export const CheckPipelineSchema = z.object({
  id: z.number(),
  status: z.string(),
  rawStatus: z.string().optional(),
  url: textOrNull,
  ref: textOrNull,
  sha: textOrNull,
  stages: z.array(CheckPipelineStageSchema).default([]),
});
export type CheckPipeline = z.infer<typeof CheckPipelineSchema>;

export const CheckoutCheckDetailsSchema = z.object({
  checkRunId: z.number(),
  workflowRunId: z.number().nullish(),
  name: z.string(),
  status: z.string().nullish(),
  conclusion: z.string().nullish(),
  url: z.string().nullish(),
  detailsUrl: z.string().nullish(),
  output: z
    .object({ title: z.string().nullish(), summary: z.string().nullish(), text: z.string().nullish() })
    .nullish(),
  annotations: z.array(CheckAnnotationSchema).default([]),
  failedJobs: z.array(CheckFailedJobSchema).default([]),
  truncated: z.boolean().default(false),
  pipeline: CheckPipelineSchema.nullish(),
});
export type CheckoutCheckDetails = z.infer<typeof CheckoutCheckDetailsSchema>;
export { CheckoutCheckDetailsSchema as CheckoutGithubCheckDetailsSchema };

const repositoryNamePart = z.string().regex(/^[A-Za-z0-9._-]+$/);
const checkDetailsRequest = {
  cwd,
  repoOwner: repositoryNamePart.optional(),
  repoName: repositoryNamePart.optional(),
  checkRunId: z.int().positive().optional(),
  workflowRunId: z.int().positive().optional(),
  changeRequestNumber: z.int().positive().optional(),
};
const checkDetailsResponse = {
  cwd,
  success: z.boolean(),
  details: CheckoutCheckDetailsSchema.nullable().default(null),
  error,
};
export const CheckoutForgeGetCheckDetailsRequestSchema = request(
  "checkout.forge.get_check_details.request",
  checkDetailsRequest,
);
export const CheckoutForgeGetCheckDetailsResponseSchema = response(
  "checkout.forge.get_check_details.response",
  checkDetailsResponse,
);
export const CheckoutGithubGetCheckDetailsRequestSchema = request(
  "checkout.github.get_check_details.request",
  checkDetailsRequest,
);
export const CheckoutGithubGetCheckDetailsResponseSchema = response(
  "checkout.github.get_check_details.response",
  checkDetailsResponse,
);

// Creating and merging

export const CheckoutPrCreateRequestSchema = request("checkout_pr_create_request", {
  ...place,
  title: z.string().optional(),
  body: z.string().optional(),
  baseRef: z.string().optional(),
});
export const CheckoutPrCreateResponseSchema = response("checkout_pr_create_response", {
  cwd,
  url: z.string().nullable(),
  number: z.number().nullable(),
  error,
});

export const CheckoutPrMergeRequestSchema = request("checkout_pr_merge_request", {
  ...place,
  mergeMethod: MergeMethodSchema,
});
export const CheckoutPrMergeResponseSchema = response("checkout_pr_merge_response", {
  cwd,
  success: z.boolean(),
  error,
});

const autoMergeRequest = { ...place, enabled: z.boolean(), mergeMethod: MergeMethodSchema.optional() };
const autoMergeResponse = { cwd, enabled: z.boolean(), success: z.boolean(), error };
export const CheckoutForgeSetAutoMergeRequestSchema = request(
  "checkout.forge.set_auto_merge.request",
  autoMergeRequest,
);
export const CheckoutForgeSetAutoMergeResponseSchema = response(
  "checkout.forge.set_auto_merge.response",
  autoMergeResponse,
);
export const CheckoutGithubSetAutoMergeRequestSchema = request(
  "checkout.github.set_auto_merge.request",
  autoMergeRequest,
);
export const CheckoutGithubSetAutoMergeResponseSchema = response(
  "checkout.github.set_auto_merge.response",
  autoMergeResponse,
);

// The review timeline: daemons differ in what they send, so gaps are filled and unknown kinds read as known ones.

function readTimelineItem(item: unknown): unknown {
  if (!isRecord(item) || item.kind === "review" || item.kind === "comment") return item;
  return { ...item, kind: "comment" };
}

function readTimelineError(value: unknown): unknown {
  if (!isRecord(value)) return { kind: "unknown" };
  return value.kind === "not_found" || value.kind === "forbidden" ? value : { ...value, kind: "unknown" };
}

const timelineItem = {
  id: z.string().default(""),
  author: z.string().default("unknown"),
  authorUrl: z.string().nullish(),
  avatarUrl: z.string().nullish(),
  body: z.string().default(""),
  /** In milliseconds. */
  createdAt: z.number().default(0),
  url: z.string().default(""),
};
export const PullRequestTimelineItemSchema = z.preprocess(
  readTimelineItem,
  z.discriminatedUnion("kind", [
    z.object({
      kind: z.literal("review"),
      ...timelineItem,
      reviewState: z.enum(["approved", "changes_requested", "commented"]).default("commented"),
    }),
    z.object({
      kind: z.literal("comment"),
      ...timelineItem,
      reviewId: z.string().optional(),
      threadId: z.string().optional(),
      threadIsResolved: z.boolean().optional(),
      /** Where an inline comment sits. */
      location: z
        .object({
          path: z.string(),
          line: z.number().optional(),
          startLine: z.number().optional(),
          threadId: z.string().optional(),
          isResolved: z.boolean().optional(),
          isOutdated: z.boolean().optional(),
        })
        .optional(),
    }),
  ]),
);
export type PullRequestTimelineItem = z.infer<typeof PullRequestTimelineItemSchema>;

export const PullRequestTimelineErrorSchema = z.preprocess(
  readTimelineError,
  z.object({ kind: z.enum(["not_found", "forbidden", "unknown"]), message: z.string().default("") }),
);
export type PullRequestTimelineError = z.infer<typeof PullRequestTimelineErrorSchema>;

export const PullRequestTimelineRequestSchema = request("pull_request_timeline_request", {
  cwd,
  prNumber: z.number(),
  repoOwner: z.string(),
  repoName: z.string(),
});
export const PullRequestTimelineResponseSchema = envelope(
  "pull_request_timeline_response",
  z
    .object({
      cwd: z.string().default(""),
      prNumber: z.number().nullable().default(null),
      items: z.array(PullRequestTimelineItemSchema).default([]),
      truncated: z.boolean().default(false),
      error: PullRequestTimelineErrorSchema.nullable().default(null),
      requestId: z.string().default(""),
      githubFeaturesEnabled: z.boolean().default(true),
      authState: ForgeAuthStateSchema,
    })
    .prefault({}),
);

// Search: the hits travel unchecked, and their reader drops those that do not fit.

const searchItem = {
  forge: z.string().optional(),
  number: z.number(),
  title: z.string(),
  url: z.string(),
  state: z.string(),
  body: z.string().nullable(),
  labels: z.array(z.string()),
  projectPath: z.string().optional(),
  baseRefName: z.string().nullish(),
  headRefName: z.string().nullish(),
  updatedAt: z.string().optional(),
};
export const GitHubSearchItemSchema = z.object({ kind: z.enum(["issue", "pr"]), ...searchItem });
export const ForgeIssueItemSchema = z.object({ kind: z.literal("issue"), ...searchItem });
export const ForgeChangeRequestItemSchema = z.object({ kind: z.literal("change_request"), ...searchItem });
export const ForgeSearchItemSchema = z.discriminatedUnion("kind", [ForgeIssueItemSchema, ForgeChangeRequestItemSchema]);
export type ForgeSearchItem = z.infer<typeof ForgeSearchItemSchema>;

/** Forge searches say "issue" and "change_request"; the others are the words of older daemons. */
export const ForgeSearchKindSchema = z.enum(["issue", "change_request", "github-issue", "github-pr", "pr"]);
export type ForgeSearchKind = z.infer<typeof ForgeSearchKindSchema>;
export { ForgeSearchKindSchema as GitHubSearchKindSchema };

const searchRequest = {
  cwd,
  query: z.string(),
  limit: z.int().min(1).max(50).optional(),
  kinds: z.array(ForgeSearchKindSchema).optional(),
};
const searchResponse = {
  items: z.array(z.unknown()),
  authState: ForgeAuthStateSchema,
  error: z.string().nullable(),
};
export const ForgeSearchRequestSchema = request("forge.search.request", searchRequest);
export const ForgeSearchResponseSchema = response("forge.search.response", searchResponse);
export const GitHubSearchRequestSchema = request("github_search_request", searchRequest);
export const GitHubSearchResponseSchema = response("github_search_response", {
  ...searchResponse,
  featuresEnabled: z.boolean().optional(),
  githubFeaturesEnabled: z.boolean().optional(),
});

export const pullRequestInboundMessages = [
  CheckoutPrCreateRequestSchema,
  CheckoutPrMergeRequestSchema,
  CheckoutForgeSetAutoMergeRequestSchema,
  CheckoutGithubSetAutoMergeRequestSchema,
  CheckoutForgeGetCheckDetailsRequestSchema,
  CheckoutGithubGetCheckDetailsRequestSchema,
  PullRequestTimelineRequestSchema,
  ForgeSearchRequestSchema,
  GitHubSearchRequestSchema,
] as const;

export const pullRequestOutboundMessages = [
  CheckoutPrCreateResponseSchema,
  CheckoutPrMergeResponseSchema,
  CheckoutForgeSetAutoMergeResponseSchema,
  CheckoutGithubSetAutoMergeResponseSchema,
  CheckoutForgeGetCheckDetailsResponseSchema,
  CheckoutGithubGetCheckDetailsResponseSchema,
  PullRequestTimelineResponseSchema,
  ForgeSearchResponseSchema,
  GitHubSearchResponseSchema,
] as const;
