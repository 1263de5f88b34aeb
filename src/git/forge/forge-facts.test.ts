import { expect, test } from "vitest";
import { CheckoutPrStatusSchema } from "@/protocol/checkout-records";
import { listFallbackChecks } from "./fallback-checks";
import { deriveMergeCapability, GitlabMergeFactsSchema } from "./forge-facts";
import { buildForgeSignInCommand } from "./forge-presentation";
import { classifyGitlabPipelineJob, deriveGitlabApprovals, deriveGitlabPipelineSummary } from "./gitlab-pipelines";

const github = { forge: "github" };
const gitlab = { forge: "gitlab" };
/**
 * Both halves are needed: a row below with only the viewer's permission expects no auto-merge.
 * Even with both, UNSTABLE does not offer it, while BLOCKED does.
 */
const autoMerge = { repository: { autoMergeAllowed: true }, viewerCanEnableAutoMerge: true };

// For GitLab the detailed status decides where there is one: "checking" is not ready although
// mergeStatus says "can_be_merged", and conflicts count only beside the plain mergeStatus. One
// fact of the wrong type, such as a null permission, voids the whole capability. "constructor"
// must not be found as a forge through an object's prototype.
test.each([
  [
    { ...github, mergeStateStatus: "CLEAN" },
    { directMergeReady: true, allowedMethods: [] },
  ],
  [{ ...github, mergeStateStatus: "HAS_HOOKS" }, { directMergeReady: true }],
  [
    { ...github, mergeStateStatus: "BLOCKED", ...autoMerge },
    { directMergeReady: false, canEnableAutoMerge: true },
  ],
  [{ ...github, mergeStateStatus: "BLOCKED", viewerCanEnableAutoMerge: true }, { canEnableAutoMerge: false }],
  [{ ...github, mergeStateStatus: "UNSTABLE", ...autoMerge }, { canEnableAutoMerge: false }],
  [
    { ...github, autoMergeRequest: {} },
    { autoMergeEnabled: true, canDisableAutoMerge: false },
  ],
  [{ ...github, isInMergeQueue: true }, { mergeBlockedByQueue: true }],
  [
    {
      ...github,
      repository: { rebaseMergeAllowed: true, mergeCommitAllowed: true, viewerDefaultMergeMethod: "REBASE" },
    },
    { allowedMethods: ["merge", "rebase"], preferredMethod: "rebase" },
  ],
  [{ ...github, repository: { viewerDefaultMergeMethod: "squash" } }, { preferredMethod: null }],
  [{ ...github, viewerCanEnableAutoMerge: null }, null],
  [{ ...gitlab, detailedMergeStatus: "mergeable", hasConflicts: true }, { directMergeReady: true }],
  [{ ...gitlab, detailedMergeStatus: "checking", mergeStatus: "can_be_merged" }, { directMergeReady: false }],
  [{ ...gitlab, mergeStatus: "can_be_merged" }, { directMergeReady: true }],
  [{ ...gitlab, mergeStatus: "can_be_merged", hasConflicts: true }, { directMergeReady: false }],
  [{ ...gitlab, pipelineStatus: "running" }, { canEnableAutoMerge: true }],
  [{ ...gitlab, pipelineStatus: "success" }, { canEnableAutoMerge: false }],
  [
    { ...gitlab, pipelineStatus: "running", mergeWhenPipelineSucceeds: true },
    { canEnableAutoMerge: false, autoMergeEnabled: true, canDisableAutoMerge: true },
  ],
  [
    { forge: "gitea", mergeable: true },
    { directMergeReady: true, allowedMethods: ["merge", "squash", "rebase"] },
  ],
  [{ forge: "gitea", mergeable: true, hasMerged: true }, { directMergeReady: false }],
  [{ forge: "constructor" }, null],
  ["github", null],
])("%j", (forgeSpecific, capability) => {
  // Wrapped in an object so that a row can expect null as well as a capability. Fields that a row
  // leaves out are not compared, but a list has to match in full.
  expect({ derived: deriveMergeCapability({ forgeSpecific }) }).toMatchObject({ derived: capability });
});

test("what older hosts say counts only where there is nothing newer", () => {
  const older = { mergeStateStatus: "CLEAN" };
  expect(deriveMergeCapability({ forgeSpecific: null, github: older })).toMatchObject({ directMergeReady: true });
  // An empty object already counts as something newer. It cannot be read as any forge, and the
  // older facts are still not consulted; only null or a missing value lets them in.
  expect(deriveMergeCapability({ forgeSpecific: {}, github: older })).toBeNull();
  expect(deriveMergeCapability({})).toBeNull();
});

// The two results are for a job that must pass and for one that may fail. Only failed and manual
// jobs differ between them. States are matched by case, so "SUCCESS" is unknown and ends up as
// pending.
test.each([
  ["passed", "success", "success"],
  ["failed", "failure", "warning"],
  ["canceled", "ignored", "ignored"],
  ["manual", "actionRequired", "manual"],
  ["SUCCESS", "pending", "pending"],
])("a job that is %s is shown as %s, or as %s if it may fail", (status, ...shown) => {
  expect([false, true].map((allowFailure) => classifyGitlabPipelineJob({ status, allowFailure }))).toEqual(shown);
});

/**
 * Goes through the schema so that the functions get parsed facts, as its type promises, and not
 * bare literals.
 */
const read = (facts: object) => GitlabMergeFactsSchema.parse({ ...gitlab, ...facts });

test("a merge request may have a pipeline and need approvals", () => {
  expect(deriveGitlabPipelineSummary(read({}))).toBeNull();
  // An id alone is enough for a summary; without a status the pipeline counts as pending.
  expect(deriveGitlabPipelineSummary(read({ pipelineId: 7 }))).toMatchObject({
    id: 7,
    status: "pending",
    rawStatus: "",
  });
  expect(deriveGitlabApprovals(read({}))).toBeNull();
  // Approvals that are required but not counted yet read as none given, so this shows as 0 of 2.
  expect(deriveGitlabApprovals(read({ approvalsRequired: 2 }))).toEqual({ given: 0, required: 2 });
});

// "Error" shows that case does not matter here, unlike for GitLab's jobs. A warning becomes a
// failure that carries a trait to tell it apart, and an unknown word becomes pending.
test.each([
  ["Error", [{ name: "CI", status: "failure", url: "https://x.y/pulls/1" }]],
  ["warning", [{ name: "CI", status: "failure", url: "https://x.y/pulls/1", traits: ["warning"] }]],
  ["constructor", [{ status: "pending" }]],
  ["", []],
])("all checks together: %j", (ciStatus, checks) => {
  const request = { url: "https://x.y/pulls/1", title: "", state: "open", baseRefName: "a", headRefName: "b" };
  const forgeSpecific = { forge: "gitea", ciStatus };
  const status = CheckoutPrStatusSchema.parse({ ...request, isMerged: false, forgeSpecific });
  expect(listFallbackChecks(status)).toMatchObject(checks);
});

// The command is text for a shell, so a host with other characters in it or with a leading dash is
// dropped and the plain command remains. A port is kept.
test.each([
  ["github", "git.example.org:8443", "gh auth login --hostname git.example.org:8443"],
  ["gitlab", "x.y; rm -rf ~", "glab auth login"],
  ["gitlab", "-x", "glab auth login"],
  ["codeberg", "codeberg.org", "tea login add --url https://codeberg.org"],
  ["github", null, "gh auth login"],
] as const)("signing in to %s at %s", (forge, host, command) => {
  expect(buildForgeSignInCommand(forge, host)).toBe(command);
});
