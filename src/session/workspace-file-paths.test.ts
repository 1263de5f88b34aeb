/*
 * Checks how a path and a workspace's root become an absolute and a relative path, for both kinds
 * of disk.
 */
import { expect, test } from "vitest";
import { resolveWorkspaceFilePaths } from "./workspace-file-paths.ts";

// "/w2/a.ts" begins with "/w" but isn't below it, since the comparison includes the slash after
// the root.
test.each([
  ["/w", "src/a.ts", "/w/src/a.ts", "src/a.ts"],
  ["/w/", "./src//../a.ts", "/w/a.ts", "a.ts"],
  ["/w", "/w2/a.ts", "/w2/a.ts", ""],
  ["/w", "../a.ts", "/a.ts", ""],
  ["/w", "/w", "/w", ""],
  ["/", "a\\b", "/a\\b", "a\\b"],
  ["C:\\Work", "c:\\work\\src\\a.ts", "c:/work/src/a.ts", "src/a.ts"],
  ["\\\\box\\share", "a.ts", "//box/share/a.ts", "a.ts"],
])("in %s, %s is %s, below it %j", (workspaceRoot, path, absolutePath, relativePath) => {
  expect(resolveWorkspaceFilePaths({ path, workspaceRoot })).toEqual({ absolutePath, relativePath });
});

test("what only the host could resolve is nowhere", () => {
  // A blank path, one in a home directory and one with a control character.
  for (const path of [" ", "~/a.ts", "a\n.ts"])
    expect(resolveWorkspaceFilePaths({ path, workspaceRoot: "/w" })).toBeNull();
});
