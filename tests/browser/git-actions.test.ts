/*
 * Takes changes in real git folders through the page's own buttons, and checks with git on disk
 * what came of them. The first test commits, pushes, merges and archives one workspace; the second
 * changes branch with work still open and comes back to it. The host runs in the same process, so
 * the faults hooks can step in just before a request or an answer, to move the folder, note a
 * message or refuse it. Each step starts from the state that the one before has left.
 */
import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import type { Daemon } from "../../daemon/daemon.ts";
import { appTest } from "./page-test.ts";

/**
 * A git that fails makes execFileSync throw, so the test ends there. The output comes without its
 * last line break, so that it can be compared with plain strings.
 */
const git = (cwd: string, ...args: string[]) => execFileSync("git", args, { cwd, encoding: "utf8" }).trim();
const findFolder = ({ host }: Daemon, branch: string) =>
  host.world.workspaces.directory.entries.find(({ name }) => name === branch)!.workspaceDirectory;
/**
 * The label lists its parts with ", " between them, and the name has to be one whole part: "main"
 * is found in "main, 2 changes", but not in "maintenance".
 */
const row = (page: Page, name: string) => page.getByRole("button", { name: new RegExp(`(^|, )${name}(,|$)`) });
/** The button of the action that makes sense next, by the name that it should have. */
const next = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).filter({ visible: true });
const choose = async (page: Page, name: RegExp) => {
  await page.getByRole("button", { name: "More options" }).filter({ visible: true }).click();
  await page.getByRole("menuitem", { name }).click();
};

/** Looks out for a notice before the press that brings it: it may be gone when a busy page is done with that. */
const expectNotice = (page: Page, text: string, press: () => Promise<void>) =>
  Promise.all([page.getByText(text, { exact: true }).first().waitFor(), press()]);

appTest(
  "a branch goes all the way to the base, and its workspace away with what was not committed",
  async ({ page, daemon, address, expect }) => {
    const { faults, world } = daemon.host;
    await page.goto(address);
    await row(page, "csv-export").click();
    const folder = findFolder(daemon, "csv-export");
    await writeFile(join(folder, "new.txt"), "new");
    await expectNotice(page, "Committed", () => next(page, "Commit").click());

    // Moves the folder behind the page's back, as somebody in a shell would.
    const turn = (...args: string[]) => git(folder, "switch", "--quiet", ...args);
    // The branch changes after the press but before the host deals with the push, so the page has
    // asked for a branch that is no longer checked out.
    faults.beforeRequest = ({ type }) => {
      if (type === "checkout_push_request") turn("--create", "private", "origin/main");
    };
    const refusal = 'Nothing was done, since "private" is checked out by now.';
    await expectNotice(page, refusal, () => next(page, "Push").click());
    faults.beforeRequest = undefined;
    turn("csv-export");

    const asked: string[] = [];
    // The notes start after the refused push. Sorting makes the order of the answers irrelevant,
    // but a type that came twice would still make the list differ.
    faults.beforeAnswer = ({ type }) => {
      if (type.startsWith("checkout")) asked.push(type);
    };
    await expectNotice(page, "Pushed", () => next(page, "Push").click());
    await expect
      .poll(() => asked.toSorted())
      .toEqual(["checkout_pr_status_request", "checkout_push_request", "checkout_status_request"]);
    await next(page, "Create PR").click();
    let shown: unknown;
    // What the page showed at the press travels with the merge, and has to be the very commit that
    // the folder is on.
    faults.beforeRequest = (message) => {
      if (message.type === "checkout_pr_merge_request") shown = message.shown;
    };
    // It would take the place of the next notice.
    await expectNotice(page, "PR merged", () => next(page, "Merge PR (squash)").click());
    expect(shown).toEqual({ branch: "csv-export", commit: git(folder, "rev-parse", "HEAD") });
    await next(page, "Archive workspace").waitFor();
    const remote = `${world.projects.all[0]!.root}.git`;
    // The base in the remote now ends with one squashed commit, such as "Change new.txt (#12)".
    expect(git(remote, "log", "-1", "--format=%s", "main")).toMatch(/^Change new\.txt \(#\d+\)$/);

    // A new file after the merge makes the workspace unclean again. Waiting for the Commit button
    // ensures that the page knows of it before the archiving is asked for.
    await writeFile(join(folder, "precious.txt"), "precious");
    await next(page, "Commit").waitFor();
    const questions: string[] = [];
    // Playwright dismisses dialogs as long as nobody listens. Here each is accepted, and its text
    // kept to be looked at later.
    page.on("dialog", (dialog) => {
      questions.push(dialog.message());
      void dialog.accept();
    });
    // What is thrown here reaches the page as the text of its notice.
    faults.beforeRequest = ({ type }) => {
      if (type === "archive_workspace_request") throw new Error("Not now.");
    };
    await expectNotice(page, "Not now.", () => choose(page, /^Archive workspace/));
    expect(questions).toEqual([expect.stringContaining("Uncommitted changes")]);
    faults.beforeRequest = undefined;
    // The workspace is still listed after the refusal, and is put on screen again before the
    // second try.
    await row(page, "csv-export").click();
    await choose(page, /^Archive workspace/);
    await expect.poll(() => existsSync(folder)).toBe(false);
    await expect.poll(() => row(page, "csv-export").count()).toBe(0);
    await expect.poll(() => new URL(page.url()).pathname).toBe("/new");
    // The folder is gone, yet the project still has a ref for the files that were never committed.
    expect(git(world.projects.all[0]!.root, "for-each-ref", "refs/ruvak")).toContain("new-files");
  },
);

appTest(
  "changes make room for another branch, and come back with theirs",
  async ({ page, daemon, address, expect }) => {
    await page.goto(address);
    await row(page, "main").click();
    const folder = findFolder(daemon, "main");
    // The status names new files too, which the diff leaves out; the diff has the content of
    // changes to tracked files. Together they tell whether the same work is back.
    const readWork = () => git(folder, "status", "--short") + git(folder, "diff", "HEAD");
    const before = readWork();
    page.on("dialog", (dialog) => void dialog.accept());
    const switchTo = async (from: string, to: string) => {
      await next(page, `Current branch: ${from}`).click();
      // The list must have the branch before its name is typed, or Enter might come too early to
      // choose it.
      await next(page, to).last().waitFor();
      await page.keyboard.type(to);
      await page.keyboard.press("Enter");
      await next(page, `Current branch: ${to}`).waitFor();
    };
    await switchTo("main", "round-up-tips");
    // The work was put aside and did not come along to the other branch.
    await expect.poll(() => readWork()).toBe("");
    await expectNotice(page, "Stashed changes restored", () => switchTo("round-up-tips", "main"));
    expect(readWork()).toBe(before);
  },
);
