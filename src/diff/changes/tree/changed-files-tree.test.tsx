/*
 * Checks through the context menu that reverting a folder also names the old paths of files that
 * were moved into it.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { FakeApp } from "../../../../tests/fakes/app";
import { ChangedFilesTree } from "./changed-files-tree";

const doNothing = () => {};

test("a folder's changes are discarded together with the places that its files have left", async () => {
  const change = { isNew: false, isDeleted: false, additions: 0, deletions: 0, hunks: [] };
  // One file moved into "lib", one that was there before, and one in "library", which begins with
  // the same letters but lies outside.
  const files = [
    { ...change, path: "lib/moved.ts", oldPath: "src/old.ts" },
    { ...change, path: "lib/own.ts" },
    { ...change, path: "library/other.ts", oldPath: "other.ts" },
  ];
  const onRevert = vi.fn<(...paths: string[]) => void>();
  render(
    <ChangedFilesTree
      files={files}
      actions={{ onRevert }}
      onSelectFile={doNothing}
      collapsedFolderPaths={[]}
      onCollapsedFolderPathsChange={doNothing}
    />,
    { wrapper: FakeApp },
  );
  fireEvent.contextMenu(screen.getByTestId("diff-folder-lib-toggle"), { clientX: 1, clientY: 1 });
  fireEvent.click(await screen.findByTestId("diff-folder-lib-revert"));
  // The arguments must match exactly, so "other.ts" among them would fail the test.
  await vi.waitFor(() => expect(onRevert).toHaveBeenCalledWith("lib", "src/old.ts"));
});
