/*
 * Lays each row's change over one base workspace and compares only the fields that the row lists.
 */
import { expect, test } from "vitest";
import { deriveWorkspaceHeaderFields } from "./header-fields";

/**
 * The names differ in case and in a trailing space, yet both normalize to "shop", so the unchanged
 * row expects no distinct subtitle.
 */
const workspace = { name: "shop", title: null, projectDisplayName: "Shop ", projectCustomName: null };

test.each([
  [{}, { title: "shop", isSubtitleDistinct: false, isGitCheckout: false, currentBranchName: null }],
  [{ title: "Till" }, { title: "Till", isSubtitleDistinct: true }],
  [{ name: "", projectDisplayName: " " }, { isSubtitleDistinct: true }],
  [{ gitRuntime: { currentBranch: "HEAD" } }, { isGitCheckout: true, currentBranchName: null }],
  [{ gitRuntime: { currentBranch: " main " } }, { isGitCheckout: true, currentBranchName: "main" }],
])("%o", (change, fields) => {
  expect(deriveWorkspaceHeaderFields({ ...workspace, ...change })).toMatchObject(fields);
});
