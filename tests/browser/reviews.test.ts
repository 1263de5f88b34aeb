/*
 * Drives a browser through review comments on a file's diff and follows them to the agent. The
 * first test writes two comments while the file changes and is committed, then takes them through
 * a removed attachment, a queued message and a reload in the middle of sending. The second works
 * on a narrow touch screen, where a draft has to outlive a tap elsewhere and a comment has to
 * outlive a refused message. Both edit the workspace's file on disk and swap the host's faults, so
 * their steps can't be reordered freely.
 */
import { execFileSync } from "node:child_process";
import { readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import type { Daemon } from "../../daemon/daemon.ts";
import { appTest } from "./page-test.ts";

/**
 * Heights in pixels. findRow works out where to click from them, so they must agree with what the
 * page draws.
 */
const LINE_HEIGHT = 18;
const COMMENT_HEIGHT = 88;
const file = "receipts/office.csv";
const folderOf = ({ host }: Daemon) =>
  host.world.workspaces.directory.entries.find(({ name }) => name === "newer-node")!.workspaceDirectory;

/** The middle of a row of the file's diff, at its number. The first row heads the hunk, and comments may stand above. */
async function findRow(page: Page, row: number, comments = 0): Promise<[number, number]> {
  const section = page.locator("[data-diff-file]").filter({ hasText: "office.csv" });
  // Measured anew at each call, since the diff can move between two clicks. Row 3 under one
  // comment lies 18 * 3.5 + 88 = 151 pixels below the top.
  const { x, y } = (await section.locator("[data-diff-lines]").boundingBox())!;
  return [x + 15, y + LINE_HEIGHT * (row + 0.5) + COMMENT_HEIGHT * comments];
}

appTest(
  "comments reach the agent once and name their lines, though it writes, commits and is at work meanwhile",
  async ({ page, daemon, address, expect }) => {
    const { world, faults } = daemon.host;
    const folder = folderOf(daemon);
    await page.goto(address);
    await page.getByRole("button", { name: /^newer-node/ }).click();
    await page.getByTestId("workspace-explorer-toggle").click();
    await page.getByTestId("changes-tree-panel").getByText("office.csv").click();
    await page.locator("canvas").first().waitFor();
    const editor = page.getByTestId("inline-review-editor-input");

    // No mouse here: two steps down and one up, and the last Enter has to leave an editor open for
    // the words that follow.
    await page.getByTestId("git-diff-scroll").focus();
    for (const key of ["Enter", "ArrowDown", "ArrowDown", "ArrowUp", "Enter"]) await page.keyboard.press(key);
    await page.keyboard.type("Too much for a soup");
    // An input method drops a word with it.
    await editor.dispatchEvent("keydown", { key: "Escape", isComposing: true });
    await page.keyboard.press("Control+Enter");
    await page.getByText("Too much for a soup").waitFor();

    await page.mouse.click(...(await findRow(page, 3, 1)));
    await editor.pressSequentially("Who is ");
    // The old text is read before the write begins, as it is part of the argument. Three lines in
    // front push the commented lines down while the editor is open.
    await writeFile(join(folder, file), `${"new;line;0\n".repeat(3)}${await readFile(join(folder, file), "utf8")}`);
    await page.locator("pre").filter({ hasText: "new;line;0" }).waitFor({ state: "attached" });
    // Goes to whatever has the focus, unlike pressSequentially, which would focus the editor
    // itself. So the words arrive whole only if the redraw left the focus alone.
    await page.keyboard.type("Ben");
    execFileSync("git", ["add", "--all"], { cwd: folder });
    execFileSync("git", ["commit", "--quiet", "--message", "Done"], { cwd: folder });
    let text = "Who is Ben";
    const comparison = page.getByTestId("changes-diff-status-trigger");
    // Keeps typing until the page has noticed the commit, however long that takes. Each key adds
    // one mark to the expected text too, so two rounds make it "Who is Ben??".
    for (; !(await comparison.innerText()).startsWith("Committed"); text += "?") await page.keyboard.type("?");
    await page.getByTestId("working-diff-panel").getByText("Too much for a soup").waitFor();
    await page.keyboard.type("!");
    expect(await editor.inputValue()).toBe(`${text}!`);
    await page.getByTestId("inline-review-editor-save").click();
    // With the commit another comparison is shown, and what was put aside would be offered anew.
    const readComments = () => page.evaluate(() => localStorage.getItem("@ruvak:review-draft-store"));
    await expect.poll(readComments).toMatch(/mode=base.*Who is Ben/);

    await page.getByText("Can we upgrade any").first().click();
    const field = page.getByRole("textbox", { name: "Message agent..." });
    const review = page.getByText("2 comments");
    await review.waitFor();
    // At this pace the agent's turn lasts long enough for a second message to find it at work.
    // Infinity below ends the waiting.
    world.pace.speed = 1;
    await review.hover();
    await page.getByRole("button", { name: "Remove review attachment" }).click();
    await field.fill("The handbook, please");
    await field.press("Enter");
    // The button sends, as long as there are comments to send.
    await page.getByTestId("turn-working-elapsed").waitFor();
    // Removing the attachment held for that one message. The comments were not sent, so they are
    // offered again.
    await review.waitFor();
    await field.fill("And that?");
    await field.press("ControlOrMeta+Enter");
    await page.getByTestId("queued-message").waitFor();
    // The comments went into the queue with the message, and editing that message brings them
    // back.
    await expect.poll(() => review.count()).toBe(0);
    await page.getByRole("button", { name: "Edit queued message" }).click();
    await review.waitFor();

    // The promise never settles, so the message stays on its way while the page already shows it
    // with its comments.
    daemon.host.faults = {
      beforeRequest: ({ type }) => (type === "send_agent_message_request" ? new Promise<void>(() => {}) : undefined),
    };
    world.pace.speed = Infinity;
    await field.press("Enter");
    const told = page.getByTestId("user-message").filter({ hasText: "And that?" });
    await told.getByText(/office\.csv:5\nToo much for a soup/).waitFor();
    // Has to come before the reload, or the message would be held up again when the page sends it
    // anew.
    daemon.host.faults = faults;
    await page.reload();
    // Finds the agent's answers, which have number and words on one line. In the person's own
    // message a line break follows the number, so that one doesn't match.
    const readAnswers = async () => (await page.locator("body").innerText()).match(/office\.csv:\d+: .*/g);
    // The numbers count the three lines put in front. Comparing the whole list also shows that
    // neither comment arrived twice.
    await expect.poll(readAnswers).toEqual(["office.csv:5: Too much for a soup", `office.csv:6: ${text}!`]);
    await expect.poll(() => page.evaluate(() => JSON.stringify(localStorage))).not.toContain("Who is Ben");
  },
);

appTest(
  "neither a stray tap nor a host that refuses takes words away",
  async ({ browser, daemon, address, expect }) => {
    // A context of its own, because touch can only be switched on when one is made, and tap fails
    // without it.
    const context = await browser.newContext({ viewport: { width: 390, height: 800 }, hasTouch: true });
    const page = await context.newPage();
    const table = join(folderOf(daemon), file);
    // Makes the last line far wider than the 390 pixels of the window, so that there is something
    // to scroll sideways.
    await writeFile(table, (await readFile(table, "utf8")).trimEnd() + " ".repeat(80) + "paid\n");
    await page.goto(address);
    await page.getByTestId("menu-button").tap();
    await page.getByRole("button", { name: /^newer-node/ }).tap();
    await page.getByTestId("workspace-explorer-toggle").tap();
    await page.locator("canvas").first().waitFor();
    const editor = page.getByTestId("inline-review-editor-input");
    const isFocused = () => editor.evaluate((element) => element === document.activeElement);
    // The panel slides in.
    await expect.poll(async () => (await findRow(page, 0))[0]).toBe(15);

    // Right above the next file's header, and where a mouse has the bar that moves long lines.
    const [, lastRow] = await findRow(page, 3);
    // A row reaches 9 pixels to either side of its middle, so 5 further down is still the last
    // row, close to its lower edge.
    await page.touchscreen.tap(100, lastRow + 5);
    await editor.waitFor();
    await expect.poll(isFocused).toBe(true);
    await page.keyboard.type("Who is Ben?");
    // The stray tap: another row gets an editor, and the words typed so far are put aside for the
    // row they belong to.
    await page.touchscreen.tap(...(await findRow(page, 1)));
    await expect.poll(() => editor.inputValue()).toBe("");
    await page.getByTestId("inline-review-editor-cancel").tap();
    await page.touchscreen.tap(...(await findRow(page, 3)));
    await expect.poll(() => editor.inputValue()).toBe("Who is Ben?");
    await expect.poll(isFocused).toBe(true);
    await page.getByTestId("inline-review-editor-save").tap();
    await page.getByTestId("explorer-close").tap();
    const review = page.getByRole("button", { name: "Open review attachment" });
    await review.waitFor();

    const { faults } = daemon.host;
    // Throwing refuses the message, where the first test left it without an answer.
    daemon.host.faults = {
      beforeRequest({ type }) {
        if (type === "send_agent_message_request") throw new Error("Not today");
      },
    };
    await page.getByRole("textbox", { name: "Message agent..." }).fill("Well?");
    await page.getByRole("button", { name: "Send message" }).tap();
    await page.getByText("Not today").first().waitFor();
    // The refused message must not use up the comment.
    await review.waitFor();
    daemon.host.faults = faults;
    await context.close();
  },
);
