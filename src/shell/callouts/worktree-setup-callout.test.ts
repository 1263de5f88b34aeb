import { expect, test } from "vitest";
import { createWorkspace } from "../../../tests/fakes/workspace-descriptors";
import { shouldShowWorktreeSetupCallout, selectActiveGitWorkspaceProject } from "./worktree-setup-callout";

test.each([
  ["no file", null, true],
  ["nothing to run", { worktree: { setup: [" ", ""] } }, true],
  ["a command", { worktree: { setup: ["", "npm ci"] } }, false],
])("a project lacks its setup when its configuration has %s", (_, config, lacks) => {
  const answer = { requestId: "r", repoRoot: "/p", ok: true as const, config, revision: null };
  expect(shouldShowWorktreeSetupCallout(answer)).toBe(lacks);
});

test("nothing is said of a configuration that cannot be read, nor of a folder without git", () => {
  expect(shouldShowWorktreeSetupCallout({ requestId: "r", repoRoot: "/p", ok: false } as never)).toBe(false);
  expect(shouldShowWorktreeSetupCallout(undefined)).toBe(false);
  expect(selectActiveGitWorkspaceProject(createWorkspace())).toEqual({ projectId: "p", repoRoot: "/p" });
  expect(selectActiveGitWorkspaceProject(createWorkspace({ projectKind: "directory" }))).toBeNull();
});
