/*
 * Checks GitHub's answers while the program runs, and derives the types for the describing code
 * from the same schemas, so the two can't drift apart. The first part covers GraphQL answers,
 * built up from shared pieces, and the second covers REST. A required field that is missing fails
 * the whole parse, whereas an entry in a list made with `nodes` is dropped alone. Null is allowed
 * at several levels, and whoever reads an answer has to check each of them.
 */
import { z } from "zod";

// What GitHub answers, as far as it is read. Its words are plain texts here, since newer versions have more of them.

const text = z.string();
/** Without those that the person may not see, which are null, and those of a kind that is yet to be invented. */
const nodes = <Schema extends z.ZodType>(schema: Schema) =>
  z.array(schema.nullable().catch(null)).transform((list) => list.filter((node) => node !== null));
/**
 * The whole person may be null, so readers need a name to put in its place.
 */
const person = z.object({ login: text, avatarUrl: text.optional(), url: text.optional() }).nullable();

/**
 * `kind` decides which fields are expected. An entry with some other kind fails here, and `nodes`
 * then leaves it out of the list.
 */
const CheckSchema = z.discriminatedUnion("kind", [
  z.object({
    kind: z.literal("CheckRun"),
    databaseId: z.number().nullable(),
    name: text,
    status: text,
    conclusion: text.nullable(),
    detailsUrl: text.nullable(),
    startedAt: text.nullable(),
    completedAt: text.nullable(),
    checkSuite: z
      .object({
        workflowRun: z.object({ databaseId: z.number().nullable(), workflow: z.object({ name: text }) }).nullish(),
      })
      .nullish(),
  }),
  z.object({
    kind: z.literal("StatusContext"),
    context: text,
    state: text,
    targetUrl: text.nullable(),
    createdAt: text,
  }),
]);
export type GitHubCheck = z.infer<typeof CheckSchema>;

/**
 * `contexts` may be missing while `state` is there, so the overall result can be read without the
 * single checks. `pageInfo` tells whether more checks follow and from where to go on.
 */
const RollupSchema = z
  .object({
    state: text.nullish(),
    contexts: z
      .object({
        pageInfo: z.object({ hasNextPage: z.boolean(), endCursor: text.nullable() }),
        nodes: nodes(CheckSchema),
      })
      .optional(),
  })
  .nullish();

/**
 * Plain fields rather than a schema, because both `FoundSchema` and `StatusSchema` are built from
 * them. A field added here becomes required in both answers, unless it is marked optional.
 */
const request = {
  number: z.number(),
  url: text,
  title: text,
  state: text,
  isDraft: z.boolean(),
  updatedAt: text,
  baseRefName: text,
  headRefName: text,
  headRefOid: text,
  headRepository: z.object({ nameWithOwner: text }).nullable(),
  reviewDecision: text.nullable(),
  mergeable: text,
  mergeStateStatus: text,
  statusCheckRollup: RollupSchema,
  /** In its place on old servers. */
  commits: z.object({ nodes: nodes(z.object({ commit: z.object({ statusCheckRollup: RollupSchema }) })) }).optional(),
};
const FoundSchema = z.object(request);
export type GitHubRequest = z.infer<typeof FoundSchema>;

/** Null where the person may not look. */
export const GitHubBranchSchema = z
  .object({ pageInfo: z.object({ hasNextPage: z.boolean() }), nodes: nodes(FoundSchema) })
  .nullish();
/** Besides its name, a field for each branch. */
const BranchesSchema = z.looseObject({ nameWithOwner: text });
/**
 * The branch fields have names that aren't known here, so their type is unknown. Each has to go
 * through `GitHubBranchSchema` before it is used.
 */
export type GitHubBranches = z.infer<typeof BranchesSchema>;
/**
 * The parent is as loose as the repository itself and can have branch fields too. It is null or
 * missing for a repository that isn't a fork.
 */
export const BranchAnswerSchema = z.object({
  repository: BranchesSchema.extend({ parent: BranchesSchema.nullish() }).nullable(),
});

/**
 * All that a found request has, and what the person may do with it. The two merge queue fields may
 * be missing, which `describeStatus` takes as false.
 */
const StatusSchema = z.object({
  ...request,
  autoMergeRequest: z
    .object({ enabledAt: text.nullable(), mergeMethod: text, enabledBy: z.object({ login: text }).nullable() })
    .nullable(),
  viewerCanEnableAutoMerge: z.boolean(),
  viewerCanDisableAutoMerge: z.boolean(),
  viewerCanMergeAsAdmin: z.boolean(),
  viewerCanUpdateBranch: z.boolean(),
  isMergeQueueEnabled: z.boolean().optional(),
  isInMergeQueue: z.boolean().optional(),
});
export type GitHubStatus = z.infer<typeof StatusSchema>;
/**
 * What the repository allows applies to each of its requests, so it stands beside the request and
 * not inside it.
 */
const RepositorySchema = z.object({
  nameWithOwner: text,
  autoMergeAllowed: z.boolean(),
  mergeCommitAllowed: z.boolean(),
  squashMergeAllowed: z.boolean(),
  rebaseMergeAllowed: z.boolean(),
  viewerDefaultMergeMethod: text.nullish(),
});
export type GitHubRepository = z.infer<typeof RepositorySchema>;
/**
 * Either level can be null by itself: the repository, or only the request within it.
 */
const PlacedStatusSchema = RepositorySchema.extend({ pullRequest: StatusSchema.nullable() }).nullable();
export type GitHubPlacedStatus = z.infer<typeof PlacedStatusSchema>;
/** By the places in the list that was asked for. */
export const StatusAnswerSchema = z.record(z.string(), PlacedStatusSchema);

/**
 * Shared by plain comments, reviews and the comments in a thread, which lets one function describe
 * all three.
 */
const comment = { id: text, author: person, body: text, createdAt: text, url: text };
/**
 * A previous page means that the list holds the latest entries and that older ones were left out.
 */
const isCut = z.object({ hasPreviousPage: z.boolean() });
/**
 * The three outer lists are cut at their old end, but the comments within a thread at their new
 * end, hence `hasNextPage` there. `line` can be null when the code has moved on, and the original
 * lines are then what is left to show.
 */
const ConversationSchema = z.object({
  comments: z.object({ pageInfo: isCut, nodes: nodes(z.object({ ...comment, isMinimized: z.boolean() })) }),
  reviews: z.object({
    pageInfo: isCut,
    nodes: nodes(z.object({ ...comment, state: text, submittedAt: text.nullable() })),
  }),
  reviewThreads: z.object({
    pageInfo: isCut,
    nodes: nodes(
      z.object({
        id: text,
        isResolved: z.boolean(),
        isOutdated: z.boolean(),
        path: text,
        line: z.number().nullable(),
        startLine: z.number().nullable(),
        originalLine: z.number().nullable(),
        originalStartLine: z.number().nullable(),
        comments: z.object({
          pageInfo: z.object({ hasNextPage: z.boolean() }),
          nodes: nodes(z.object({ ...comment, pullRequestReview: z.object({ id: text }).nullable() })),
        }),
      }),
    ),
  }),
});
export type GitHubConversation = z.infer<typeof ConversationSchema>;
export const ConversationAnswerSchema = z.object({
  repository: z.object({ pullRequest: ConversationSchema.nullable() }).nullable(),
});

/**
 * The fields that issues and requests have in common in search results.
 */
const hit = {
  number: z.number(),
  title: text,
  url: text,
  body: text,
  updatedAt: text,
  labels: z.object({ nodes: nodes(z.object({ name: text })) }).nullish(),
};
/**
 * The state has a name of its own in each kind. GraphQL lets two fragments share a name in the
 * answer only if their types agree, and the states of issues and pull requests are different
 * enums.
 */
const HitSchema = z.discriminatedUnion("kind", [
  z.object({ kind: z.literal("Issue"), ...hit, issueState: text }),
  z.object({
    kind: z.literal("PullRequest"),
    ...hit,
    requestState: text,
    baseRefName: text,
    headRefName: text,
    isCrossRepository: z.boolean(),
    headRepositoryOwner: z.object({ login: text }).nullable(),
  }),
]);
export type GitHubHit = z.infer<typeof HitSchema>;
export const SearchAnswerSchema = z.object({ search: z.object({ nodes: nodes(HitSchema) }) });
/**
 * Issues and requests share one row of numbers, so a single lookup can bring either, and `kind`
 * tells which it was.
 */
export const NumberAnswerSchema = z.object({
  repository: z.object({ issueOrPullRequest: HitSchema.nullable() }).nullable(),
});

/**
 * Merging through GraphQL goes by the request's `id` and not by its number, so the id is read
 * first.
 */
export const MergeAnswerSchema = z.object({
  repository: z
    .object({ pullRequest: z.object({ id: text, isMergeQueueEnabled: z.boolean().optional() }).nullable() })
    .nullable(),
});

// From here on as the older language, REST, says it.

export const ProjectSchema = z.object({
  full_name: text,
  default_branch: text,
  parent: z.object({ full_name: text }).nullish(),
});

/**
 * The least that is needed to name a request and link to it.
 */
export const PullSchema = z.object({ number: z.number(), html_url: text });

/**
 * REST writes its states in small letters, such as "failure", where GraphQL has "FAILURE". Values
 * from the two can't be looked up in the same table.
 */
export const CheckRunSchema = z.object({
  id: z.number(),
  name: text,
  status: text,
  conclusion: text.nullable(),
  html_url: text.nullable(),
  details_url: text.nullable(),
  app: z.object({ slug: text.optional() }).nullish(),
  output: z.object({
    title: text.nullable(),
    summary: text.nullable(),
    text: text.nullable(),
    annotations_count: z.number(),
  }),
});

/**
 * A plain array: unlike with `nodes`, a single entry of the wrong shape fails the whole list.
 */
export const AnnotationsSchema = z.array(
  z.object({
    path: text,
    start_line: z.number(),
    end_line: z.number(),
    annotation_level: text.nullable(),
    message: text.nullable(),
    title: text.nullable(),
    raw_details: text.nullable(),
  }),
);

/**
 * Picked from the check run, so that a check run can itself be passed wherever a job is wanted, as
 * `describeCheckRun` does.
 */
const JobSchema = CheckRunSchema.pick({ id: true, name: true, status: true, conclusion: true, html_url: true });
export type GitHubJob = z.infer<typeof JobSchema>;
/**
 * A run may have no name, and its status may be null too, unlike that of a job.
 */
export const RunSchema = z.object({
  id: z.number(),
  name: text.nullish(),
  status: text.nullable(),
  conclusion: text.nullable(),
  html_url: text,
});
export const JobsSchema = z.object({ jobs: z.array(JobSchema) });

const GraphQlErrorSchema = z.object({
  type: text.optional(),
  message: text,
  /** The names in the query that lead to what could not be had. */
  path: z.array(z.union([text, z.number()])).optional(),
});
export type GraphQlError = z.infer<typeof GraphQlErrorSchema>;
/**
 * GraphQL can send `data` and `errors` together, when only a part could be had. `data` stays
 * unknown here and needs the schema of the particular query.
 */
export const GraphQlSchema = z.object({ data: z.unknown().optional(), errors: z.array(GraphQlErrorSchema).optional() });
