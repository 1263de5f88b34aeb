/*
 * Checks the one spelling of directories and ids, and the keys that are built from them and read
 * again.
 */
import { expect, test } from "vitest";
import {
  buildWorkspaceTabPersistenceKey,
  findServerIdOfWorkspaceKey,
  normalizeWorkspacePath,
  resolveWorkspaceMapKeyByIdentity,
} from "./workspace-identity.ts";

// Spaces within or after a name belong to the directory. A slash after a colon stays, so "C:\"
// remains the root of its disk.
test.each([
  ["/w/", "/w"],
  ["/w/ my work ", "/w/ my work "],
  ["/", "/"],
  ["C:\\", "C:\\"],
  ["C:\\w\\", "C:\\w"],
  ["", null],
  [" ", null],
])("the directory %j is %j", (path, normalized) => {
  expect(normalizeWorkspacePath(path)).toBe(normalized);
});

test("finds a workspace by any spelling of its id, and only one that is there", () => {
  const workspaces = new Map([["w", {}]]);
  const resolve = (workspaceId: string) => resolveWorkspaceMapKeyByIdentity({ workspaces, workspaceId });
  // " w " is found once it is trimmed.
  expect([" w ", "", "x"].map(resolve)).toEqual(["w", null, null]);
});

test("workspaces of all hosts are told apart, also where ids hold colons", () => {
  expect(buildWorkspaceTabPersistenceKey({ serverId: " s ", workspaceId: " w " })).toBe("s:w");
  expect(buildWorkspaceTabPersistenceKey({ serverId: "s", workspaceId: " " })).toBeNull();
  // Both "a" and "a:b" fit the start of the key, and the longer one wins.
  expect(findServerIdOfWorkspaceKey("a:b:w", ["a", "a:b", "b"])).toBe("a:b");
  expect(findServerIdOfWorkspaceKey("ab:w", ["a"])).toBeUndefined();
});
