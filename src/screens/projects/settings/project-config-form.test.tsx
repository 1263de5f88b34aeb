/*
 * Mounts the form twice over for two projects and checks what a later mount shows. The drafts kept
 * by the form's module outlive each unmount, so the steps depend on each other and must stay in
 * this order.
 */
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { FakeApp } from "../../../../tests/fakes/app";
import { ProjectConfigForm } from "./project-config-form";

/**
 * The revision's `mtimeMs` stands for the age of the file: the same number means the same file,
 * another one a newer version.
 */
function open(repoRoot: string, setup: string, mtimeMs = 1) {
  const file = { config: { worktree: { setup } }, revision: { mtimeMs, size: 1 } };
  const { unmount } = render(
    <ProjectConfigForm
      serverId="s"
      repoRoot={repoRoot}
      file={file}
      hasUncommittedWorktreeSetupChanges={false}
      onReload={() => {}}
    />,
    { wrapper: FakeApp },
  );
  const field = screen.getByLabelText<HTMLTextAreaElement>("Worktree setup commands");
  return { field, leave: unmount };
}

test("what was typed is there again after a look at another project, and what was not follows the file", () => {
  const first = open("/a", "npm install");
  fireEvent.change(first.field, { target: { value: "npm ci" } });
  first.leave();
  open("/b", "make").leave();
  const again = open("/a", "npm install");
  expect(again.field.value).toBe("npm ci");
  // Two mounted forms would give two fields with this label, and `getByLabelText` throws on more
  // than one match.
  again.leave();
  expect(open("/b", "make all", 2).field.value).toBe("make all");
});
