/*
 * Checks how the workspace and checkout schemas fill gaps, replace unknown words and refuse
 * contradictory input, by comparing parsed results with small sample records.
 */
import { expect, test } from "vitest";
import { ProjectCheckoutLitePayloadSchema } from "./project-records.ts";
import { WorkspaceDescriptorPayloadSchema } from "./workspace-records.ts";

/**
 * Has no `workspaceDirectory`, so parsing must take "/p" from `projectRootPath`.
 */
const workspace = {
  id: "wks_1",
  projectId: "p",
  projectDisplayName: "P",
  projectRootPath: "/p",
  projectKind: "git",
  workspaceKind: "worktree",
  name: "w",
  status: "done",
  activityAt: null,
};

test("a workspace's gaps are filled", () => {
  const filled = { ...workspace, workspaceDirectory: "/p", archivingAt: null, statusEnteredAt: null, scripts: [] };
  expect(WorkspaceDescriptorPayloadSchema.parse(workspace)).toEqual(filled);
  // `activityAt` may be null but has no default, so taking it out must fail, unlike the gaps
  // above.
  const { activityAt: _, ...incomplete } = workspace;
  expect(WorkspaceDescriptorPayloadSchema.safeParse(incomplete).success).toBe(false);
});

// The fallback applies to a wrong value alone; an absent field stays absent, which the second row
// shows with empty objects.
test.each([
  [
    "unknown words read as nothing known",
    { mergeable: "BLOCKED", checksStatus: "neutral", reviewDecision: "REVIEW_REQUIRED" },
    { mergeable: "UNKNOWN", checksStatus: "none", reviewDecision: null },
  ],
  ["what is left out stays out", {}, {}],
])("a pull request: %s", (_name, fields, read) => {
  const text = { url: "u", title: "t", state: "open", baseRefName: "main", headRefName: "x", isMerged: false };
  const parsed = WorkspaceDescriptorPayloadSchema.parse({
    ...workspace,
    githubRuntime: { pullRequest: { ...text, ...fields } },
  });
  expect(parsed.githubRuntime?.pullRequest).toEqual({ ...text, ...read });
});

/**
 * The last column holds the expected roots, or undefined where the checkout must be refused. With
 * `cwd` "/a", a repository that names no root gets "/a".
 */
const folder = { cwd: "/a", isGit: false, currentBranch: null, remoteUrl: null, isRuvakOwnedWorktree: false };
const repository = { ...folder, isGit: true, currentBranch: "main" };
test.each([
  ["a plain folder", { ...folder, mainRepoRoot: null }, { worktreeRoot: null, mainRepoRoot: null }],
  ["a plain folder with a worktree", { ...folder, mainRepoRoot: null, worktreeRoot: "/a" }, undefined],
  ["a repository", repository, { worktreeRoot: "/a", mainRepoRoot: null }],
  ["a folder in a repository", { ...repository, worktreeRoot: "/" }, { worktreeRoot: "/", mainRepoRoot: null }],
  [
    "an owned worktree",
    { ...repository, isRuvakOwnedWorktree: true, mainRepoRoot: "/m" },
    { worktreeRoot: "/a", mainRepoRoot: "/m" },
  ],
  ["an owned worktree of nothing", { ...repository, isRuvakOwnedWorktree: true }, undefined],
])("checkout: %s", (_name, checkout, roots) => {
  const parsed = ProjectCheckoutLitePayloadSchema.safeParse(checkout);
  // On failure `data` is undefined, and so is `roots &&`, so this one line covers both refusals
  // and successes.
  expect(parsed.data).toEqual(roots && { ...checkout, ...roots });
});
