/*
 * Tests the view of uncommitted changes against a real git working copy. The tests write files and
 * run git in the workspace's folder, then check that the page follows, and compare the output of
 * git before and after the page has acted. The first test goes through a lost connection, a
 * refused and a successful discard, and a diff that vanishes; the second goes through the layout
 * of a small screen. Both alter the folder they work in.
 */
import { execFileSync } from "node:child_process";
import { rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import type { Daemon } from "../../daemon/daemon.ts";
import { appTest } from "./page-test.ts";

/** Changes of every kind lie in it. */
const workspace = "newer-node";
const folderOf = ({ host }: Daemon) =>
  host.world.workspaces.directory.entries.find(({ name }) => name === workspace)!.workspaceDirectory;
const open = async (page: Page, address: string) => {
  await page.goto(address);
  await page.getByRole("button", { name: new RegExp(`^${workspace}`) }).click();
};
/**
 * Untracked files are listed one by one instead of as a folder, so the loss of a single one would
 * show. The list ends with an empty string after the last line break, which does no harm as both
 * sides of a comparison have it.
 */
const status = (cwd: string) =>
  execFileSync("git", ["status", "--porcelain", "--untracked-files=all"], { cwd, encoding: "utf8" }).split("\n");
/**
 * With 200 lines in each file, the diff is long enough to jump within and to scroll far down.
 */
const lines = (word: string) => `${word}\n`.repeat(200);

appTest(
  "the diff stays through a cut line, and discarding a folder takes what the question names and nothing else",
  async ({ page, daemon, address, expect }) => {
    const { faults } = daemon.host;
    const folder = folderOf(daemon);
    await writeFile(join(folder, "receipts/friday.txt"), "changed");
    await open(page, address);
    await page.getByTestId("workspace-explorer-toggle").click();
    const tree = page.getByTestId("changes-tree-panel");
    await tree.getByText("office.csv").click();
    const diff = page.getByTestId("working-diff-panel");
    const icon = diff.getByRole("button", { name: /^icon\.svg/ });
    // This folds the file up. The check of aria-expanded further down shows that the fold outlives
    // the reconnect.
    await icon.click();

    // The stall is set before the sessions are dropped, so that the page stays offline long enough
    // to be looked at.
    faults.stalled = true;
    daemon.sessions.drop();
    // Written while the page is cut off, so its appearance later proves that the diff was loaded
    // again and not just kept.
    await writeFile(join(folder, "receipts/later.txt"), "later");
    await page
      .getByText(/is offline/)
      .first()
      .waitFor({ state: "attached" });
    expect(await diff.getByText("office.csv").isVisible()).toBe(true);
    faults.stalled = false;
    daemon.sessions.drop();
    await diff.getByText("later.txt").waitFor();
    expect(await icon.getAttribute("aria-expanded")).toBe("false");

    const questions: string[] = [];
    // A dialog with a listener stays open until it is answered, and the click behind it would
    // hang. The messages are kept in order: the first belongs to the refused discard, the second
    // to the one that works.
    page.on("dialog", (dialog) => {
      questions.push(dialog.message());
      void dialog.accept();
    });
    const discard = async () => {
      await tree.getByRole("button", { name: /^receipts/ }).click({ button: "right" });
      await page.getByRole("menuitem", { name: "Discard changes" }).click();
    };
    const before = status(folder);
    // Git is asked for the path because the index need not lie in a .git folder directly below the
    // workspace.
    const lock = execFileSync("git", ["rev-parse", "--path-format=absolute", "--git-path", "index.lock"], {
      cwd: folder,
      encoding: "utf8",
    }).trim();
    // Git refuses to change the index while this file exists, so the first discard has to fail and
    // leave the status as it was.
    await writeFile(lock, "");
    await discard();
    await page
      .getByText(/index\.lock|at work/)
      .first()
      .waitFor();
    expect(status(folder)).toEqual(before);
    await rm(lock);

    await discard();
    await tree.getByText("office.csv").waitFor({ state: "hidden" });
    // Exactly the lines under receipts/ are gone, tracked and untracked alike, and the others are
    // the same and in the same order.
    expect(status(folder)).toEqual(before.filter((line) => !line.includes("receipts/")));
    expect(questions[1]).toContain('Changes to "receipts" will be permanently discarded.');

    // The keyboard is on a line when the diff goes.
    const view = page.getByTestId("git-diff-scroll");
    await view.press("Enter");
    await page.getByTestId("diff-add-comment").waitFor();
    // Stashing with untracked files leaves no change at all, which takes the diff away while it
    // has the focus. The pop brings the changes back.
    execFileSync("git", ["stash", "--quiet", "--include-untracked"], { cwd: folder });
    await view.waitFor({ state: "detached" });
    execFileSync("git", ["stash", "pop", "--quiet"], { cwd: folder });
  },
);

appTest("on a small screen a file is jumped to, and a commit opened", async ({ page, daemon, address, expect }) => {
  const folder = folderOf(daemon);
  for (const name of ["one", "two", "three"]) await writeFile(join(folder, `${name}.txt`), lines(name));
  // The --all option takes in tracked files alone. The three new files stay uncommitted and fill
  // the diff, while the earlier changes, icon.svg among them, go into the commit opened at the
  // end.
  execFileSync("git", ["commit", "--quiet", "--all", "--message", "Tidy up"], { cwd: folder });
  await page.setViewportSize({ width: 390, height: 800 });
  await page.goto(address);
  await page.getByTestId("menu-button").click();
  await page.getByRole("button", { name: new RegExp(`^${workspace}`) }).click();
  await page.getByTestId("workspace-explorer-toggle").click();
  await page.getByRole("button", { name: "Jump to file" }).click();
  await page.getByTestId("changes-file-tree").getByText("two.txt").click();
  // The top of the view is measured anew on each try. With the view at 120 and the header at 140
  // the distance is 20, which counts as jumped to.
  const top = async () => (await page.getByTestId("git-diff-scroll").boundingBox())!.y;
  const header = page.getByTestId("git-diff-scroll").getByText("two.txt");
  await expect.poll(async () => (await header.boundingBox())!.y - (await top())).toBeLessThan(30);

  // Another diff is loaded for it, and shows the same lines.
  const diff = page.getByTestId("git-diff-scroll");
  await diff.evaluate((view) => view.scrollTo(0, 5000));
  // The handle stays with this very element, whereas the locator would find its replacement.
  // Waiting for the old one to go makes sure that the scroll position is read from the new diff.
  const previous = await diff.elementHandle();
  await page.getByTestId("changes-options-menu").click();
  await page.getByTestId("changes-toggle-whitespace").click();
  await previous.waitForElementState("hidden");
  await expect.poll(() => diff.evaluate((view) => view.scrollTop)).toBe(5000);

  await page.getByRole("button", { name: /^Commits/ }).click();
  await page.getByRole("button", { name: /Tidy up/ }).click();
  // Nothing may lie over it any more.
  await page.getByTestId("commit-diff-panel").getByText("icon.svg").click({ trial: true });
});
