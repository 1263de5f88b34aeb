import { z } from "zod";
import { GitHubMergeFactsSchema } from "@/protocol/checkout-records";
import { isPipelineActiveStatus } from "@/protocol/forge-statuses";
import type { MergeMethod } from "@/protocol/pull-request-messages";

// What forges say of merging a change request, each in its own words, and what that comes to.

const text = z.string().nullable().default(null);
const flag = z.boolean().default(false);

const GithubFactsSchema = GitHubMergeFactsSchema.extend({ forge: z.literal("github") });

export const GitlabMergeFactsSchema = z.object({
  forge: z.literal("gitlab"),
  detailedMergeStatus: text,
  mergeStatus: text,
  hasConflicts: flag,
  blockingDiscussionsResolved: z.boolean().default(true),
  approvalsRequired: z.number().default(0),
  approvalsGiven: z.number().default(0),
  pipelineStatus: text,
  pipelineId: z.number().nullable().default(null),
  pipelineUrl: text,
  mergeWhenPipelineSucceeds: flag,
});

/** Forgejo and Codeberg speak like Gitea, and say so. */
const GiteaMergeFactsSchema = z.object({
  forge: z.literal("gitea"),
  mergeable: flag,
  hasMerged: flag,
  ciStatus: text,
});

const ForgeFactsSchema = z.discriminatedUnion("forge", [
  GithubFactsSchema,
  GitlabMergeFactsSchema,
  GiteaMergeFactsSchema,
]);
export type ForgeFacts = z.infer<typeof ForgeFactsSchema>;

/** Null for anything else: then nothing is known, which is no error. */
export function parseClientForgeFacts(raw: unknown): ForgeFacts | null {
  return ForgeFactsSchema.safeParse(raw).data ?? null;
}

/** What the forge allows with a change request at the moment. */
export interface ForgeMergeCapability {
  directMergeReady: boolean;
  /** Whether the forge can be told to merge by itself once everything is ready. */
  canEnableAutoMerge: boolean;
  autoMergeEnabled: boolean;
  canDisableAutoMerge: boolean;
  /** The repository merges one change request after another, and none directly. */
  mergeBlockedByQueue: boolean;
  allowedMethods: readonly MergeMethod[];
  preferredMethod: MergeMethod | null;
}

const everyMethod: readonly MergeMethod[] = ["merge", "squash", "rebase"];
const noAutoMerge = { canEnableAutoMerge: false, autoMergeEnabled: false, canDisableAutoMerge: false };
const githubMethods = new Map<string | null, MergeMethod>([
  ["MERGE", "merge"],
  ["SQUASH", "squash"],
  ["REBASE", "rebase"],
]);

function deriveFromFacts(facts: ForgeFacts): ForgeMergeCapability {
  switch (facts.forge) {
    case "github": {
      const { mergeStateStatus, repository } = facts;
      const isAllowed = {
        merge: repository.mergeCommitAllowed,
        squash: repository.squashMergeAllowed,
        rebase: repository.rebaseMergeAllowed,
      };
      return {
        directMergeReady: mergeStateStatus === "CLEAN" || mergeStateStatus === "HAS_HOOKS",
        canEnableAutoMerge:
          mergeStateStatus === "BLOCKED" && repository.autoMergeAllowed && facts.viewerCanEnableAutoMerge,
        autoMergeEnabled: facts.autoMergeRequest !== null,
        canDisableAutoMerge: facts.viewerCanDisableAutoMerge,
        mergeBlockedByQueue: facts.isMergeQueueEnabled || facts.isInMergeQueue,
        allowedMethods: everyMethod.filter((method) => isAllowed[method]),
        preferredMethod: githubMethods.get(repository.viewerDefaultMergeMethod) ?? null,
      };
    }
    case "gitlab": {
      const { detailedMergeStatus, mergeStatus, hasConflicts, mergeWhenPipelineSucceeds, pipelineStatus } = facts;
      return {
        directMergeReady:
          detailedMergeStatus === null
            ? mergeStatus === "can_be_merged" && !hasConflicts
            : detailedMergeStatus === "mergeable",
        canEnableAutoMerge:
          !mergeWhenPipelineSucceeds && pipelineStatus !== null && isPipelineActiveStatus(pipelineStatus),
        autoMergeEnabled: mergeWhenPipelineSucceeds,
        canDisableAutoMerge: mergeWhenPipelineSucceeds,
        mergeBlockedByQueue: false,
        allowedMethods: everyMethod,
        preferredMethod: null,
      };
    }
    case "gitea":
      return {
        ...noAutoMerge,
        directMergeReady: facts.mergeable && !facts.hasMerged,
        mergeBlockedByQueue: false,
        allowedMethods: everyMethod,
        preferredMethod: null,
      };
  }
}

interface StatedFacts {
  forgeSpecific?: unknown;
  /** In this place older hosts tell what GitHub says. */
  github?: object | null | undefined;
}

/** Null when the forge said nothing that can be understood. */
export function deriveMergeCapability({ forgeSpecific, github }: StatedFacts): ForgeMergeCapability | null {
  const facts = parseClientForgeFacts(forgeSpecific ?? (github && { ...github, forge: "github" }));
  return facts && deriveFromFacts(facts);
}
