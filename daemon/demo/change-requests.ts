import type { ForgeId } from "../../src/protocol/forge.ts";
import { FORGE_URL_GRAMMARS } from "../../src/protocol/forge-links.ts";
import type { ForgeSearchItem } from "../../src/protocol/pull-request-messages.ts";
import type { ChangeRequestState } from "./played-forge/forge-file.ts";

interface Played {
  /** Its branch is called so, after "forge/". */
  name: string;
  title: string;
  /** "open" when left out. */
  state?: string;
  forge?: ForgeId;
  says?: Partial<ChangeRequestState>;
  /** The folder in "supper" that holds what its branch adds, besides a line. */
  adds?: string;
}

const repository = {
  autoMergeAllowed: true,
  mergeCommitAllowed: true,
  squashMergeAllowed: true,
  rebaseMergeAllowed: true,
  viewerDefaultMergeMethod: "SQUASH",
};
const github = (mergeStateStatus: string, facts: object = {}) => ({
  forgeSpecific: { forge: "github", mergeStateStatus, repository, ...facts },
});
const gitlab = (facts: object) => ({ forgeSpecific: { forge: "gitlab", ...facts } });
type Check = ChangeRequestState["checks"][number];
const check = (name: string, status: string, facts: Partial<Check> = {}): Check => ({
  name,
  status,
  url: null,
  workflow: "CI",
  ...facts,
});
const autoMergeRequest = { mergeMethod: "SQUASH" };

/** The ids under which the forge has the logs of these checks. */
export const playedRuns = { lint: 500, test: 501, spelling: 502, pipeline: 7 };

/** To see what the app makes of a change request: check out the branch. */
const played: readonly Played[] = [
  { name: "ready", title: "Ready to be merged", says: github("CLEAN") },
  { name: "draft", title: "Still a draft", says: { isDraft: true, ...github("DRAFT") } },
  { name: "merged", title: "Merged long ago", state: "merged" },
  { name: "closed", title: "Closed without a word", state: "closed" },
  { name: "conflicts", title: "Has conflicts", says: { mergeable: "CONFLICTING", ...github("DIRTY") } },
  {
    name: "waits",
    title: "Waits for its checks",
    says: {
      checks: [
        check("Lint", "success", { duration: "12s" }),
        check("Test", "pending", { duration: "2m" }),
        check("Deploy", "pending", { traits: ["manual"], workflow: "Release" }),
        check("Licences", "pending", { traits: ["action_required"], workflow: "Release" }),
        check("Nightly", "skipped"),
      ],
      checksStatus: "pending",
      ...github("BLOCKED", { viewerCanEnableAutoMerge: true }),
    },
  },
  {
    name: "auto-merge",
    title: "Merges by itself",
    says: github("BLOCKED", { autoMergeRequest, viewerCanDisableAutoMerge: true }),
  },
  {
    name: "auto-merge-of-others",
    title: "Merges by itself, as others want",
    says: github("BLOCKED", { autoMergeRequest }),
  },
  { name: "queue", title: "Merged by a queue", says: github("CLEAN", { isMergeQueueEnabled: true }) },
  {
    name: "failed",
    title: "Take vouchers off the bill",
    adds: "7-vouchers",
    says: {
      checks: [
        check("Lint", "success", { duration: "11s", checkRunId: playedRuns.lint }),
        check("Test", "failure", { duration: "48s", checkRunId: playedRuns.test }),
        check("Spelling", "failure", { duration: "3s", checkRunId: playedRuns.spelling, traits: ["warning"] }),
      ],
      checksStatus: "failure",
      reviewDecision: "changes_requested",
      ...github("UNSTABLE"),
    },
  },
  { name: "silent", title: "Of a forge that says little", says: {} },
  {
    name: "older-host",
    title: "As older hosts tell it",
    says: {
      github: {
        mergeStateStatus: "CLEAN",
        autoMergeRequest: null,
        viewerCanEnableAutoMerge: false,
        viewerCanDisableAutoMerge: false,
        viewerCanMergeAsAdmin: false,
        viewerCanUpdateBranch: false,
        repository,
        isMergeQueueEnabled: false,
        isInMergeQueue: false,
      },
    },
  },
  {
    name: "gitlab",
    title: "On GitLab",
    forge: "gitlab",
    says: gitlab({ detailedMergeStatus: "mergeable", approvalsRequired: 2, approvalsGiven: 1 }),
  },
  {
    name: "gitlab-pipeline",
    title: "On GitLab, with a pipeline under way",
    forge: "gitlab",
    says: gitlab({
      detailedMergeStatus: "ci_still_running",
      pipelineStatus: "running",
      pipelineId: playedRuns.pipeline,
    }),
  },
  {
    name: "gitea",
    title: "On Gitea",
    forge: "gitea",
    says: { forgeSpecific: { forge: "gitea", mergeable: true, ciStatus: "warning" } },
  },
  { name: "discussed", title: "Has 500 comments", says: github("CLEAN") },
];

const firstNumber = 20;

/** The branches that the remote has for them. */
export const playedBranches = played.map(({ name, adds }) => ({ branch: `forge/${name}`, adds }));

export function findPlayedNumber(name: string): number {
  const index = played.findIndex((request) => request.name === name);
  if (index < 0) throw new Error(`The demo has no change request "${name}"`);
  return firstNumber + index;
}

export function listPlayedRequests(site: string, projectPath: string): ForgeSearchItem[] {
  return played.map(({ name, title, state = "open", forge = "github" }, index) => ({
    kind: "change_request",
    forge,
    number: firstNumber + index,
    title,
    url: `${site}/${projectPath}${FORGE_URL_GRAMMARS[forge].changeRequestInfix}${firstNumber + index}`,
    state,
    body: null,
    labels: [],
    projectPath,
    baseRefName: "main",
    headRefName: `forge/${name}`,
  }));
}

export const playedStates: Record<string, ChangeRequestState> = Object.fromEntries(
  played.flatMap(({ says }, index) =>
    says ? [[firstNumber + index, { isDraft: false, mergeable: "MERGEABLE", checks: [], ...says }]] : [],
  ),
);
