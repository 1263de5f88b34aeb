/*
 * Takes one workspace through a working day by keyboard: the command center finds it, splits and
 * moves a tab, commits a file and closes the tab. Each command goes through one helper that opens
 * the center, types and presses Enter, and the test waits for the visible effect before the next
 * command.
 */
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { appTest } from "./page-test.ts";

appTest(
  "a day's work without a mouse: find, answer, split, move, commit, close",
  async ({ page, address, daemon, expect }) => {
    const { keyboard } = page;
    const tabs = page.getByRole("tab").filter({ visible: true });
    const field = page.getByTestId("command-center-input");
    /** Types some letters of it, and Enter once it is the one that would run. */
    const run = async (letters: string, wanted: RegExp) => {
      await keyboard.press("Control+K");
      await field.waitFor();
      await keyboard.type(letters);
      // The focus stays in the field, and the entry Enter would run is the field's active
      // descendant. Pressing Enter before it matches could run another command; the fallback text
      // matches none of the wanted patterns.
      const readActive = () =>
        field.evaluate((element) => element.ariaActiveDescendantElement?.textContent ?? "nothing yet");
      await expect.poll(readActive).toMatch(wanted);
      await keyboard.press("Enter");
      await field.waitFor({ state: "hidden" });
    };
    await page.goto(address);
    await page.getByRole("button", { name: /newer-node/ }).waitFor();
    await run("newer", /^newer-node/);
    const message = page.getByRole("textbox", { name: "Message agent..." }).filter({ visible: true });
    // Nothing clicks into the message field, so the text typed next arrives there only if choosing
    // the workspace moved the focus.
    await expect.poll(() => message.evaluate((element) => element === document.activeElement)).toBe(true);
    await keyboard.type("Try once more, please.");
    await keyboard.press("Enter");
    await page.getByText("Try once more, please.").first().waitFor();

    await run("split right", /^Split pane right/);
    await expect.poll(() => tabs.count()).toBe(2);
    // The split made a second pane; moving its tab back leaves one tab list with both tabs.
    await run("tab left", /^Move tab left/);
    await expect.poll(() => page.getByRole("tablist").filter({ visible: true }).count()).toBe(1);

    const folder = daemon.host.world.workspaces.directory.entries.find(({ name }) => name === "newer-node")!;
    await writeFile(join(folder.workspaceDirectory, "notes.txt"), "Node 26");
    // The file was written behind the app's back, and the button shows that the change was
    // noticed.
    await page.getByRole("button", { name: "Commit", exact: true }).filter({ visible: true }).waitFor();
    const notice = page.getByText("Committed", { exact: true }).first();
    // The wait for the notice starts along with the command, so a notice that goes away soon is
    // not missed.
    await Promise.all([notice.waitFor(), run("commit", /^Commit/)]);

    await run("close current", /^Close current tab/);
    await expect.poll(() => tabs.count()).toBe(1);
  },
);
