/*
 * Checks the default values and the id pattern of two workspace requests by parsing small
 * messages.
 */
import { expect, test } from "vitest";
import { RuvakWorktreeArchiveRequestSchema, WorkspaceCreateRequestSchema } from "./workspace-messages.ts";

test("archiving leaves the worktree and its files alone unless told otherwise", () => {
  const request = { type: "ruvak_worktree_archive_request", requestId: "r", workspaceId: "w" };
  expect(RuvakWorktreeArchiveRequestSchema.parse(request)).toEqual({
    ...request,
    scope: "workspace",
    deleteWorktreeFromDisk: false,
  });
});

// The last two rows fail for upper-case digits and for a seventeenth digit, which the pattern's
// end anchor catches.
test.each([
  ["wks_0123456789abcdef", true],
  ["wks_0123456789ABCDEF", false],
  ["wks_0123456789abcdef0", false],
])("a chosen workspace id: %s", (workspaceId, valid) => {
  const request = { type: "workspace.create.request", requestId: "r", source: { kind: "directory", path: "/a" } };
  // A refused id makes the whole request fail.
  expect(WorkspaceCreateRequestSchema.safeParse({ ...request, workspaceId }).success).toBe(valid);
});
