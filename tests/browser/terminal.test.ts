import type { Page } from "playwright-core";
import { appTest } from "./page-test.ts";

const readScreen = (page: Page) => page.locator(".xterm-rows").innerText();

/** Opens a terminal in which a program shows whatever comes in, control characters too. */
async function openTerminal(page: Page, address: string): Promise<void> {
  await page.goto(address);
  await page.getByRole("button", { name: /^newer-node/ }).click();
  await page.getByRole("textbox", { name: "Message agent..." }).waitFor();
  await page.keyboard.press("Control+Shift+T");
  await page.locator(".xterm-rows").waitFor();
}

function paste(page: Page, text: string): Promise<void> {
  return page.evaluate((pasted) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData("text/plain", pasted);
    const event = new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true });
    document.activeElement!.dispatchEvent(event);
  }, text);
}

appTest(
  "a program goes on after a reload and a lost line, and nothing is typed twice or by nobody",
  async ({ page, daemon, address, expect }) => {
    const seen = (text: string) => expect.poll(() => readScreen(page), { timeout: 8000 }).toContain(text);
    await openTerminal(page, address);
    // It asks where the cursor is: whoever looks on must not answer.
    await page.keyboard.type("clear; printf '\\033[?2004h\\033[5;1H\\033[6n'; exec cat -v\r");
    await seen("^[[5;1R");
    await page.keyboard.type("one ");
    await paste(page, "two\x1b[201~\nthree");
    await seen("one ^[[200~two[201~");
    await seen("three^[[201~");

    await page.reload();
    await seen("three^[[201~");
    daemon.sessions.drop();
    await page.getByText("Host is not connected").waitFor();
    await page.keyboard.type("lost");
    expect(await readScreen(page)).toContain("three^[[201~");
    await page.getByText("Host is not connected").waitFor({ state: "detached" });
    await page.keyboard.type(" four");
    await seen("three^[[201~ four");
    const screen = await readScreen(page);
    expect([screen.match(/5;1R/g)?.length, screen.includes("lost")]).toEqual([1, false]);
  },
);

appTest(
  "a terminal that is open twice has the size of the window in use, and is searched by keyboard",
  async ({ page, address, expect }) => {
    await openTerminal(page, address);
    await page.keyboard.type("clear; PS1='> '; seq 1 300; stty size\r");
    await expect.poll(() => readScreen(page), { timeout: 8000 }).toMatch(/\n\d+ \d+\n/);
    const own = /\n(\d+ \d+)\n/.exec(await readScreen(page))![1]!;
    const other = await page.context().newPage();
    await other.setViewportSize({ width: 900, height: 500 });
    await other.goto(page.url());
    await expect.poll(() => readScreen(other), { timeout: 8000 }).toContain("300");
    await other.keyboard.type("clear; stty size\r");
    await expect.poll(() => readScreen(other), { timeout: 8000 }).toMatch(/\n\d+ \d+\n/);
    const [, narrow] = /\n(\d+ \d+)\n/.exec(await readScreen(other))!;
    expect(narrow).not.toBe(own);
    await expect.poll(() => readScreen(page)).toContain(narrow);
    await other.close();

    await page.keyboard.type("stty size\r");
    await page.keyboard.type("stty size\r");
    await expect.poll(() => readScreen(page)).toContain(own);
    await page.keyboard.press("ControlOrMeta+f");
    await page.keyboard.type("stty");
    await page
      .getByRole("status", { name: "Find matches" })
      .filter({ hasText: /^\d+ of \d+$/ })
      .waitFor();
    await page.keyboard.press("Escape");
    await page.keyboard.type("echo back in the shell\r");
    await expect.poll(() => readScreen(page)).toContain("\nback in the shell");
  },
);
