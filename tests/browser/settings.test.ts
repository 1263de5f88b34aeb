/*
 * Tests the settings in a wide window, in a narrow one and as the desktop window shows them. The
 * wide and the desktop test compare what lies behind the settings before and after a change,
 * without reloading. The narrow one follows the way back through the pages. For the desktop, a
 * fixture joins the page to a shell with a folder of its own and clears both away afterwards.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { installBridge } from "../../desktop/bridge.ts";
import { createDesktopShell } from "../../desktop/shell.ts";
import { appTest } from "./page-test.ts";

const list = (page: Page) => page.getByRole("navigation", { name: "Settings" });
const choosePage = (page: Page, name: string) => list(page).getByRole("button", { name, exact: true }).click();

appTest(
  "in a wide window the settings are one step, their list stays, and a choice counts in what is open behind them",
  async ({ page, address, expect }) => {
    await page.emulateMedia({ colorScheme: "light" });
    await page.goto(address);
    await page.getByRole("button", { name: /^handbook/ }).click();
    const message = page.getByText(/^That is all of it\./);
    const look = () =>
      message.evaluate((text) => {
        const { fontSize, color } = getComputedStyle(text);
        // A red part from 200 to 255 counts as light: "rgb(230, 230, 230)" does, "rgb(30, 30, 30)"
        // doesn't.
        return { fontSize, isLight: /^rgb\(2\d\d/.test(color) };
      });
    expect(await look()).toEqual({ fontSize: "15px", isLight: false });

    await page.keyboard.press("Control+,");
    // Kept to compare with the list at the end. The same element means that it was not built anew
    // between pages.
    const first = await list(page).elementHandle();
    await choosePage(page, "Appearance");
    await page.getByRole("button", { name: /^Theme:/ }).click();
    await page.getByRole("menuitemcheckbox", { name: "Midnight" }).click();
    const size = page.getByRole("textbox", { name: "Message size" });
    await size.click();
    const readSelection = () => size.evaluate(() => getSelection()!.toString());
    // A click selects the whole number, so what is typed next replaces it.
    await expect.poll(readSelection).toBe("15");
    // The letter is dropped: "15" gives way to "1", then "19".
    await page.keyboard.type("1a9");
    expect(await size.inputValue()).toBe("19");
    for (const name of ["General", "Diagnostics", "About", "Host", "Agents"]) {
      await choosePage(page, name);
      await page.getByRole("heading", { name, exact: true, level: 1 }).waitFor();
    }
    expect(await list(page).evaluate((now, then) => now === then, first)).toBe(true);
    expect(await page.evaluate(() => document.activeElement?.textContent)).toBe("Agents");

    // Six pages were opened, yet one step back leaves the settings.
    await page.goBack();
    await message.waitFor();
    expect(await look()).toEqual({ fontSize: "19px", isLight: true });
  },
);

appTest("in a narrow window one goes back page by page, also after a reload", async ({ page, address, expect }) => {
  // Waits for the heading of a page, and fails if it doesn't come.
  const title = (name: string) => page.getByRole("heading", { name, exact: true }).first().waitFor();
  await page.setViewportSize({ width: 390, height: 800 });
  await page.goto(`${address}/settings`);
  await choosePage(page, "About");
  await title("About");
  await page.reload();
  await title("About");
  await page.goBack();
  await choosePage(page, "Appearance");
  await title("Appearance");
  await page.getByRole("button", { name: "Back", exact: true }).click();
  await list(page).waitFor();
  // The test began at the address of the settings, so no earlier page of the app lies behind the
  // list. Back has to lead somewhere all the same.
  await page.getByRole("button", { name: "Back", exact: true }).click();
  await page.waitForURL(/open-project/);
  await expect.poll(() => page.evaluate(() => document.activeElement?.id)).toBe("menu-button");
});

/** The page as that of the desktop window, some of whose commands fail. */
const desktopTest = appTest.extend<{ failing: string[]; desktop: Page }>({
  // oxlint-disable-next-line no-empty-pattern -- the runner reads the names of the fixtures that are needed
  failing: async ({}, give) => give([]),
  // Joined to the shell before the test opens the address, so the app finds the bridge when it
  // starts.
  desktop: async ({ page, daemon, failing }, give) => {
    // The space in the name is carried into every path below this folder.
    const home = await mkdtemp(join(tmpdir(), "ruvak shell-"));
    const shell = await createDesktopShell({ port: daemon.port, home, version: "1.0.0", failing, emit: () => {} });
    await installBridge(page, shell.invoke, { platform: "linux" });
    await give(page);
    // Closed first, so that the shell is done with the folder before it is removed.
    await shell.close();
    await rm(home, { recursive: true });
  },
});

desktopTest(
  "reasoning, a terminal's history, the sidebar's rows and a shortcut change at once behind the settings",
  async ({ desktop: page, address, expect }) => {
    await page.goto(address);
    await page.getByRole("button", { name: /(^|, )main/ }).click();
    const conversation = page.getByRole("tab", { name: /^Three people split/ });
    await conversation.click();
    // Tabs that are not in front may keep theirs in the page, hence the filter.
    const thoughts = page.getByRole("button", { name: /^Thinking/ }).filter({ visible: true });
    const areOpen = () => thoughts.evaluateAll((all) => all.map((thought) => thought.ariaExpanded === "true"));
    // What was closed by hand stays so.
    await thoughts.first().click();
    await thoughts.first().click();
    await expect.poll(areOpen).toEqual([false, false, false]);

    await page.keyboard.press("Control+Shift+T");
    const screen = page.locator(".xterm-rows");
    const seeTerminal = (text: string) => expect.poll(() => screen.innerText()).toContain(text);
    await screen.waitFor();
    // The quotes keep the typed command from containing "done", so the word appears with the
    // output alone. The 900 lines before it give the terminal something to scroll through.
    await page.keyboard.type("seq 900; echo 'd'one\r");
    await seeTerminal("done");
    const readUpwards = async () => {
      await page.locator(".xterm-screen").hover();
      await page.mouse.wheel(0, -2000);
    };
    await readUpwards();
    // Proves that the wheel does scroll back as long as there is a history. The same movement is
    // tried again below.
    await expect.poll(() => screen.innerText()).not.toContain("done");

    // A terminal keeps the keys for the settings to itself.
    await page.getByRole("button", { name: "Settings", exact: true }).click();
    await choosePage(page, "Chat");
    await page.getByRole("switch", { name: "Expand reasoning" }).click();
    await choosePage(page, "Terminal");
    await page.getByRole("textbox", { name: "Lines of terminal history" }).fill("0");
    await choosePage(page, "Sidebar");
    const row = (name: string) => page.getByRole("group", { name });
    await row("Search").getByRole("button", { name: "Move up" }).click();
    await row("History").getByRole("switch").click();
    await choosePage(page, "Shortcuts");
    await page.getByRole("button", { name: "Actions for Toggle settings" }).click();
    await page.getByRole("menuitem", { name: "Change" }).click();
    // While a shortcut is being recorded, Control+, and Escape must not close anything. The two
    // Backspaces take them back, and Control+Shift+Y is left as the new shortcut.
    for (const keys of ["Control+,", "Escape", "Backspace", "Backspace", "Control+Shift+Y"])
      await page.keyboard.press(keys);
    await page.getByRole("button", { name: "Done" }).click();
    await page.getByRole("button", { name: "Reset all" }).waitFor();
    // Closes the settings, which shows that the new shortcut already counts.
    await page.keyboard.press("Control+Shift+Y");

    // The terminal is still in front, although the agent waits for an answer.
    await readUpwards();
    // With no lines of history left, the wheel can't move the last output out of sight.
    await seeTerminal("done");
    const sidebar = page.locator("[data-testid^=sidebar-]", { hasText: /^(New workspace|History|Search|Schedules)$/ });
    // Search has moved above Schedules, and History is switched off.
    expect(await sidebar.allInnerTexts()).toEqual(["New workspace", "Search", "Schedules"]);
    await conversation.click();
    // The first was opened and closed by hand and stays closed. The other two follow the new
    // setting.
    await expect.poll(areOpen).toEqual([false, true, true]);
  },
);
