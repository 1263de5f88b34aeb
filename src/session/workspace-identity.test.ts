import { expect, test } from "vitest";
import { normalizeWorkspacePath, resolveWorkspaceMapKeyByIdentity } from "./workspace-identity.ts";

test.each([
  ["/w/", "/w"],
  ["/w/ my work ", "/w/ my work "],
  ["/", "/"],
  ["C:\\", "C:\\"],
  ["C:\\w\\", "C:\\w"],
  ["", null],
])("the directory %j is %j", (path, normalized) => {
  expect(normalizeWorkspacePath(path)).toBe(normalized);
});

test("finds a workspace by any spelling of its id, and only one that is there", () => {
  const workspaces = new Map([["w", {}]]);
  const resolve = (workspaceId: string) => resolveWorkspaceMapKeyByIdentity({ workspaces, workspaceId });
  expect([" w ", "", "x"].map(resolve)).toEqual(["w", null, null]);
});
