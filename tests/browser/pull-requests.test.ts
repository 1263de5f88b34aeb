/*
 * Checks the pull request pane against a daemon whose workspaces are switched to prepared
 * branches. The first test follows failed checks and comments from the pane into the message field
 * and on to the agent, and counts what the page asks for on the way. The second moves the page's
 * own clock to see a pipeline finish. Both begin with openOnBranch and then pick the tab by the
 * number of the request.
 */
import { execFileSync } from "node:child_process";
import type { Page } from "playwright-core";
import type { Daemon } from "../../daemon/daemon.ts";
import { appTest } from "./page-test.ts";

/** Opens a workspace with its explorer, on another branch. */
async function openOnBranch({ host }: Daemon, page: Page, workspace: string, branch: string): Promise<void> {
  const { workspaceDirectory: cwd } = host.world.workspaces.directory.entries.find(({ name }) => name === workspace)!;
  await page.getByRole("button", { name: new RegExp(`^${workspace}`) }).click();
  // The branch is switched by git itself and not through the app, so the page has to learn of it
  // from the daemon.
  execFileSync("git", ["switch", "--quiet", branch], { cwd });
  await page.getByTestId("workspace-explorer-toggle").click();
}
const tab = (page: Page, number: number) => page.getByRole("tab", { name: new RegExp(`^${number}`) });
const addToChat = (page: Page, name: string) =>
  page.getByRole("button", { name, exact: true }).filter({ visible: true });

appTest(
  "a pull request opens beside the work, and what fails in it reaches the agent",
  async ({ page, daemon, address, expect }) => {
    const { faults, world } = daemon.host;
    const asked: string[] = [];
    // Only takes notes. As nothing is thrown here, each answer still goes out.
    faults.beforeAnswer = ({ type }) => {
      if (/pull_request|check_details/.test(type)) asked.push(type);
    };
    await page.goto(address);
    await openOnBranch(daemon, page, "handbook", "forge/failed");
    await tab(page, 29).waitFor();
    // The tab alone may not cost a request for details. This has to be checked before the click
    // that opens the pane.
    expect(asked).toEqual([]);
    await tab(page, 29).click();

    const pane = page.getByTestId("pr-pane");
    const test = pane.getByTestId("pr-pane-check-group-failure");
    await addToChat(page, "Add all to chat").waitFor();
    // A button or link inside another is invalid HTML, and keyboards and screen readers cannot
    // tell the two apart.
    expect(await pane.locator("button button, a button, button a").count()).toBe(0);
    await test.getByRole("button", { name: "Add to chat" }).click();
    await page.getByText("Check logs").waitFor();
    await test.getByRole("button", { name: "Add to chat" }).click();
    // Waits until the second press has been dealt with. Counted earlier, a single "Check logs"
    // could just mean that the second was still to come.
    await expect.poll(() => asked.length).toBe(3);
    expect(await page.getByText("Check logs").count()).toBe(1);

    const field = page.getByRole("textbox", { name: "Message agent..." });
    const agent = world.agents.all.find(({ snapshot }) => snapshot.title?.includes("handbook"))!;
    await field.fill("What is wrong here?");
    await field.press("Enter");
    await expect.poll(() => agent.lastMessage).toContain("(test/voucher.test.js:10:10)");
    await expect.poll(() => page.getByText("Check logs").count()).toBe(0);

    await addToChat(page, "Add all to chat").click();
    await field.fill("And here?");
    await field.press("Enter");
    await expect.poll(() => agent.lastMessage).toContain("src/voucher.js:5");
    expect(agent.lastMessage).not.toContain("src/voucher.js:1");

    // By keyboard alone.
    const card = pane.getByRole("button", { name: /^Theo Okafor commented/ }).first();
    await card.press("Enter");
    await pane.getByText(/^My aunt/).waitFor({ state: "hidden" });
    // Focus has to be still on the folded card, so that one Tab leads to its menu.
    await page.keyboard.press("Tab");
    await page.keyboard.press("Enter");
    await page.getByRole("menuitem", { name: "Open on GitHub" }).waitFor();
    await page.keyboard.press("Escape");
  },
);

appTest("a pipeline moves on while one watches, and ends", async ({ page, daemon, address, expect }) => {
  // Comes before the page is opened, so that its timers run on the false clock from the start.
  await page.clock.install();
  await page.goto(address);
  await openOnBranch(daemon, page, "csv-export", "forge/gitlab-pipeline");
  await tab(page, 33).click();
  const link = page.getByTestId("pr-pane-pipeline-link");
  await link.getByText("running").waitFor();
  await expect
    .poll(async () => {
      // Each try moves the page on by 15 seconds, so its timers fire without a real wait.
      await page.clock.runFor(15_000);
      return link.textContent();
    })
    .toContain("success");
  await expect.poll(() => page.getByTestId("pr-pane-pipeline-warning").textContent()).toBe("1");
});
