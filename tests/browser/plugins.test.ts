/*
 * Drives the app in a browser to check what plugins add to a workspace. Both tests change a file
 * in the daemon's own world and wait for the open page to follow, with no reload in between. The
 * first takes a note from a source file to the header's count, the agent's chat and the command
 * list. The second follows a theme file into a computed colour until the plugin is switched off.
 * Each step needs the page as the step before has left it.
 */
import { appendFile, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { appTest } from "./page-test.ts";

const notes = (page: Page) => page.getByRole("button", { name: "Notes for later" }).filter({ visible: true });

appTest(
  "what plugins bring into a workspace works together, from the files to the agent",
  async ({ page, address, daemon, expect }) => {
    await page.goto(address);
    await page.getByRole("button", { name: /\bmain\b/ }).click();
    await page.getByRole("tab", { name: /^What does/ }).click();
    // A note that is written now is counted in the header, and the agent can have it.
    const { home } = daemon.host.world;
    await appendFile(join(home, "demo/supper/src/money.js"), "\n// TODO: Yen have no cents.\n");
    // The whole text has to be one digit from 4 to 9, so a count of 3 or of 12 would keep this
    // waiting.
    await page
      .getByRole("toolbar")
      .getByText(/^[4-9]$/)
      .waitFor();
    await notes(page).last().click();
    await page.getByRole("menuitem", { name: "Choose a note" }).click();
    await page
      .getByRole("button", { name: /Yen have no cents/ })
      .last()
      .click();
    await page
      .getByTestId("user-message")
      .getByText(/src\/money\.js:\d+: TODO: Yen/)
      .waitFor();

    const message = page.getByRole("textbox", { name: "Message agent..." });
    await message.fill("/todo");
    await page.getByRole("option", { name: /\/todo/ }).waitFor();
    await page.keyboard.press("Enter");
    await page.keyboard.press("Enter");
    await page.getByText("Left for later", { exact: true }).waitFor();
    // Read once and not polled: the field has to be empty by the time the answer shows.
    expect(await message.inputValue()).toBe("");

    await page.keyboard.press("Control+k");
    const search = page.getByTestId("command-center-input");
    await search.fill("notes for later");
    // Focus stays in the field, so the marked entry is known only through its ARIA link.
    const readActive = () =>
      search.evaluate((element) => element.ariaActiveDescendantElement?.textContent ?? "nothing yet");
    // Enter takes whatever is marked, so it may be pressed only once the search has marked this
    // entry.
    await expect.poll(readActive).toBe("Show the notes for later");
    await page.keyboard.press("Enter");
    await page.getByRole("tab", { name: "Notes for later", selected: true }).waitFor();
  },
);

appTest(
  "a plugin's theme and page follow its files, and go when it is switched off",
  async ({ page, address, daemon, expect }) => {
    await page.goto(address);
    await page.getByText("At work").waitFor();
    const theme = join(daemon.host.world.home, "demo/plugins/paper/theme.js");
    await page.keyboard.press("Control+,");
    const settings = page.getByRole("navigation", { name: "Settings" });
    await settings.getByRole("button", { name: "Appearance" }).click();
    await page.getByRole("button", { name: /^Theme:/ }).click();
    await page.getByRole("menuitemcheckbox", { name: "Paper" }).click();
    // Computed colours come as decimal numbers: #33302a in the theme file reads as rgb(51, 48,
    // 42), and #440000 as rgb(68, 0, 0).
    const ground = () => page.evaluate(() => getComputedStyle(document.querySelector("h1[aria-level='1']")!).color);
    await expect.poll(ground).toBe("rgb(51, 48, 42)");
    await writeFile(theme, (await readFile(theme, "utf8")).replace("#33302a", "#440000"));
    await expect.poll(ground).toBe("rgb(68, 0, 0)");

    await settings.getByRole("button", { name: "Plugins" }).click();
    await page.getByRole("switch", { name: "paper: Disable" }).click();
    await page.getByText("paper disabled").waitFor();
    await expect.poll(ground).not.toBe("rgb(68, 0, 0)");
    await page.getByRole("button", { name: "Back to workspace" }).click();
    await page.getByText("At work").waitFor({ state: "detached" });
  },
);
