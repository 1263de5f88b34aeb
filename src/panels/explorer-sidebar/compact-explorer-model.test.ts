/*
 * Checks that ids and folder are trimmed, and that a missing record is filled in from the previous
 * model.
 */
import { expect, test } from "vitest";
import { resolveCompactExplorerSidebarHostModel } from "./compact-explorer-model";

const selection = { serverId: "host", workspaceId: " w " };
const workspace = { workspaceDirectory: " /w ", isGit: true };
const open = resolveCompactExplorerSidebarHostModel({ selection, workspace, previous: null })!;

test("a workspace whose record is gone for a moment keeps its folder, and no other one gets it", () => {
  expect(open).toMatchObject({ persistenceKey: "host:w", workspaceRoot: "/w", isGit: true });
  const resolve = (workspaceId: string) =>
    resolveCompactExplorerSidebarHostModel({
      selection: { ...selection, workspaceId },
      workspace: null,
      previous: open,
    });
  expect(resolve("w")).toEqual(open);
  // The key is now "host:other" and not "host:w", so nothing of the previous model is taken over.
  expect(resolve("other")).toMatchObject({ workspaceRoot: "", isGit: false });
  // A blank id gives no model, even with a previous one at hand.
  expect(resolve(" ")).toBeNull();
});
