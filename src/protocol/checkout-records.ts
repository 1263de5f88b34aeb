import { z } from "zod";
import { recordList } from "./record-list.ts";

export const CheckoutErrorSchema = z.object({
  code: z.enum(["NOT_GIT_REPO", "NOT_ALLOWED", "MERGE_CONFLICT", "UNKNOWN"]),
  message: z.string(),
});
export type CheckoutError = z.infer<typeof CheckoutErrorSchema>;

/** What a client showed when somebody pressed: an agent may have turned to another branch since. Older hosts ignore it. */
export const ShownCheckoutSchema = z.object({
  branch: z.string().nullable(),
  /** To merge a change request: what its checks are of. To bring a stash back: its own. */
  commit: z.string().optional(),
});
export type ShownCheckout = z.infer<typeof ShownCheckoutSchema>;

export const CheckoutDiffCompareSchema = z.object({
  /** "base" shows the branch against `baseRef`, or against the base that the daemon finds. */
  mode: z.enum(["uncommitted", "base"]),
  baseRef: z.string().optional(),
  ignoreWhitespace: z.boolean().optional(),
});
export type CheckoutDiffCompare = z.infer<typeof CheckoutDiffCompareSchema>;

const checkoutStatus = {
  cwd: z.string(),
  error: CheckoutErrorSchema.nullable(),
  requestId: z.string(),
  upstreamRef: z.string().nullish(),
  hasRemote: z.boolean(),
};
const repositoryStatus = {
  ...checkoutStatus,
  isGit: z.literal(true),
  repoRoot: z.string(),
  /** Null on a detached head. */
  currentBranch: z.string().nullable(),
  isDirty: z.boolean(),
  /** Against the base ref; the two below are against the branch's own remote. */
  aheadBehind: z.object({ ahead: z.number(), behind: z.number() }).nullable(),
  aheadOfOrigin: z.number().nullable(),
  behindOfOrigin: z.number().nullable(),
  remoteUrl: z.string().nullable(),
};

export const CheckoutStatusPayloadSchema = z.discriminatedUnion("isGit", [
  z.object({
    ...checkoutStatus,
    isGit: z.literal(false),
    isRuvakOwnedWorktree: z.literal(false),
    repoRoot: z.null(),
    currentBranch: z.null(),
    isDirty: z.null(),
    baseRef: z.null(),
    aheadBehind: z.null(),
    aheadOfOrigin: z.null(),
    behindOfOrigin: z.null(),
    remoteUrl: z.null(),
  }),
  z.discriminatedUnion("isRuvakOwnedWorktree", [
    z.object({
      ...repositoryStatus,
      isRuvakOwnedWorktree: z.literal(false),
      /** The main checkout, when this is a worktree of it. */
      mainRepoRoot: z.string().nullable().default(null),
      baseRef: z.string().nullable(),
    }),
    z.object({
      ...repositoryStatus,
      isRuvakOwnedWorktree: z.literal(true),
      mainRepoRoot: z.string(),
      baseRef: z.string(),
    }),
  ]),
]);
export type CheckoutStatusPayload = z.infer<typeof CheckoutStatusPayloadSchema>;

export const DiffTokenSchema = z.object({
  text: z.string(),
  /** The highlighting class. */
  style: z.string().nullable(),
});
export type DiffToken = z.infer<typeof DiffTokenSchema>;

export const DiffLineSchema = z.object({
  type: z.enum(["add", "remove", "context", "header"]),
  /** Without its sign, which the type tells. */
  content: z.string(),
  tokens: z.array(DiffTokenSchema).optional(),
});
export type DiffLine = z.infer<typeof DiffLineSchema>;

export const DiffHunkSchema = z.object({
  oldStart: z.number(),
  oldCount: z.number(),
  newStart: z.number(),
  newCount: z.number(),
  lines: z.array(DiffLineSchema),
});
export type DiffHunk = z.infer<typeof DiffHunkSchema>;

export const CheckoutDiffFileSchema = z.object({
  /** Relative to the checkout. */
  path: z.string(),
  oldPath: z.string().optional(),
  isNew: z.boolean(),
  isDeleted: z.boolean(),
  additions: z.number(),
  deletions: z.number(),
  hunks: z.array(DiffHunkSchema),
  status: z.enum(["ok", "too_large", "binary"]).optional(),
  /** Names what the file holds. None for what was only moved or deleted, and from older hosts. */
  contentId: z.string().optional(),
});
export type CheckoutDiffFile = z.infer<typeof CheckoutDiffFileSchema>;

export const CheckoutDiffPayloadSchema = z.object({
  subscriptionId: z.string(),
  cwd: z.string(),
  files: recordList(CheckoutDiffFileSchema),
  error: CheckoutErrorSchema.nullable(),
  /** The daemon left files out. */
  diffTooLarge: z.boolean().optional(),
});
export type CheckoutDiffPayload = z.infer<typeof CheckoutDiffPayloadSchema>;

export const CommitFileStatSchema = z.object({
  path: z.string(),
  additions: z.number(),
  deletions: z.number(),
  status: z.enum(["added", "modified", "deleted", "renamed"]).optional(),
});
export type CommitFileStat = z.infer<typeof CommitFileStatSchema>;

export const CheckoutCommitEntrySchema = z.object({
  sha: z.string(),
  shortSha: z.string(),
  subject: z.string(),
  authorName: z.string(),
  authorDate: z.string(),
  isOnRemote: z.boolean(),
  isOnBase: z.boolean().optional(),
  files: z.array(CommitFileStatSchema),
});
export type CheckoutCommitEntry = z.infer<typeof CheckoutCommitEntrySchema>;

/** How far the daemon can reach the forge. Open: the forge logic reads the values that it knows. */
export const ForgeAuthStateSchema = z.unknown().optional();

const CheckoutPrCheckSchema = z.object({
  name: z.string(),
  status: z.string(),
  url: z.string().nullable(),
  workflow: z.string().optional(),
  duration: z.string().optional(),
  checkRunId: z.number().optional(),
  workflowRunId: z.number().optional(),
  traits: z.array(z.string()).optional(),
});
export type CheckoutPrCheck = z.infer<typeof CheckoutPrCheckSchema>;

const textOrNull = z.string().nullable().default(null);
const flag = z.boolean().default(false);

export const GitHubMergeFactsSchema = z.object({
  mergeStateStatus: textOrNull,
  autoMergeRequest: z
    .object({ enabledAt: textOrNull, mergeMethod: textOrNull, enabledBy: textOrNull })
    .nullable()
    .default(null),
  viewerCanEnableAutoMerge: flag,
  viewerCanDisableAutoMerge: flag,
  viewerCanMergeAsAdmin: flag,
  viewerCanUpdateBranch: flag,
  repository: z
    .object({
      autoMergeAllowed: flag,
      mergeCommitAllowed: flag,
      squashMergeAllowed: flag,
      rebaseMergeAllowed: flag,
      viewerDefaultMergeMethod: textOrNull,
    })
    .prefault({}),
  isMergeQueueEnabled: flag,
  isInMergeQueue: flag,
});

/** The pull request of a checkout's branch, in the forge's own words. */
export const CheckoutPrStatusSchema = z.object({
  forge: z.string().default("github"),
  projectPath: z.string().optional(),
  number: z.number().optional(),
  url: z.string(),
  title: z.string(),
  state: z.string(),
  baseRefName: z.string(),
  headRefName: z.string(),
  /** What the checks are of. Older hosts don't tell. */
  headCommit: z.string().optional(),
  isMerged: z.boolean(),
  isDraft: flag,
  mergeable: z.enum(["MERGEABLE", "CONFLICTING", "UNKNOWN"]).catch("UNKNOWN"),
  checks: recordList(CheckoutPrCheckSchema).default([]),
  checksStatus: z.string().optional(),
  reviewDecision: z.string().nullish(),
  repoOwner: z.string().optional(),
  repoName: z.string().optional(),
  github: GitHubMergeFactsSchema.optional(),
  /** The same for other forges, read by the logic of each. */
  forgeSpecific: z.unknown().optional(),
});
export type CheckoutPrStatus = z.infer<typeof CheckoutPrStatusSchema>;

export const CheckoutPrStatusPayloadSchema = z.object({
  cwd: z.string(),
  /** Null when the branch has no pull request. */
  status: CheckoutPrStatusSchema.nullable(),
  githubFeaturesEnabled: z.boolean(),
  authState: ForgeAuthStateSchema,
  forge: z.string().default("github"),
  error: CheckoutErrorSchema.nullable(),
  requestId: z.string(),
});
export type CheckoutPrStatusPayload = z.infer<typeof CheckoutPrStatusPayloadSchema>;

export const StashEntrySchema = z.object({
  index: z.int().nonnegative(),
  /** By this it stays known: its index changes whenever another one is made. Older hosts don't tell. */
  commit: z.string().optional(),
  message: z.string(),
  branch: z.string().nullable(),
  /** Made by Ruvak. */
  isRuvak: z.boolean(),
});
export type StashEntry = z.infer<typeof StashEntrySchema>;
