/*
 * Parses sample project messages to pin behaviour that the field types alone don't show: the
 * fallback for unknown error codes, trimming before the length check, and where null is allowed.
 */
import { expect, test } from "vitest";
import {
  OpenProjectResponseMessageSchema,
  ProjectGithubCloneRequestSchema,
  ReadProjectConfigResponseMessageSchema,
  WriteProjectConfigResponseMessageSchema,
} from "./project-messages.ts";

// "permission_denied" is a known code when a directory is created, but not when a project is
// opened. A missing code stays undefined and doesn't become null.
test.each([
  [{ errorCode: "directory_not_found" }, "directory_not_found"],
  [{ errorCode: "permission_denied" }, null],
  [{}, undefined],
])("an error code that is not known reads as none: %j", (fields, errorCode) => {
  const payload = { requestId: "r", workspace: null, error: "no", ...fields };
  const answer = OpenProjectResponseMessageSchema.parse({ type: "open_project_response", payload });
  expect(answer.payload.errorCode).toBe(errorCode);
});

test("a repository's name is trimmed before it is measured", () => {
  const clone = { type: "project.github.clone.request", requestId: "r", targetDirectory: "/a" };
  // " ab " has four characters, but only two after trimming, which is below the minimum of three.
  expect(ProjectGithubCloneRequestSchema.safeParse({ ...clone, repo: " ab " }).success).toBe(false);
  expect(ProjectGithubCloneRequestSchema.parse({ ...clone, repo: " a/b " }).repo).toBe("a/b");
});

test("a config file may be missing when read, not when written", () => {
  const payload = { requestId: "r", repoRoot: "/a", ok: true, config: null, revision: null };
  const read = ReadProjectConfigResponseMessageSchema.safeParse({ type: "read_project_config_response", payload });
  const written = WriteProjectConfigResponseMessageSchema.safeParse({ type: "write_project_config_response", payload });
  expect([read.success, written.success]).toEqual([true, false]);
});
