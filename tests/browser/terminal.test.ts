import type { Page } from "playwright-core";
import { appTest } from "./page-test.ts";

const readScreen = (page: Page) => page.locator(".xterm-rows").innerText();

/** Whatever is typed from then on is the terminal's, though it takes a while to appear. */
async function openTerminal(page: Page, address: string): Promise<void> {
  await page.goto(address);
  await page.getByRole("button", { name: /^newer-node/ }).click();
  await page.getByRole("textbox", { name: "Message agent..." }).waitFor();
  await page.keyboard.press("Control+Shift+T");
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
    const seen = (text: string) => expect.poll(() => readScreen(page)).toContain(text);
    // Without older lines the wheel has nothing to scroll.
    const settings = JSON.stringify({ terminalScrollbackLines: 0 });
    await page.addInitScript((text) => localStorage.setItem("@ruvak:app-settings", text), settings);
    await openTerminal(page, address);
    // It asks where the cursor is: the page must not answer.
    await page.keyboard.type("clear; stty raw -echo; printf '\\033[?2004h\\033[5;1H\\033[6n'; exec cat -v\r");
    await seen("^[[5;1R");
    await page.keyboard.type("one ");
    await paste(page, "two\x1b[201~\nthree");
    const typed = "one ^[[200~two[201~^Mthree^[[201~";
    await seen(typed);

    await page.reload();
    await seen(typed);
    await page.locator(".xterm-screen").click();
    daemon.sessions.drop();
    await page.getByText("Host is not connected").waitFor();
    await page.keyboard.type("lost");
    expect(await readScreen(page)).toContain(typed);
    await page.getByText("Host is not connected").waitFor({ state: "detached" });
    // The rest of a command must not run without its beginning, though Tab could lead back to the terminal.
    await page.keyboard.press("Tab");
    await page.keyboard.type("lost");
    await page.locator(".xterm-screen").click();
    await page.mouse.wheel(0, -300);
    await page.keyboard.type(" four");
    await seen(`${typed} four`);
    const screen = await readScreen(page);
    expect([screen.match(/5;1R/g)?.length, screen.includes("lost")]).toEqual([1, false]);
  },
);

appTest(
  "a terminal that is open twice has the size of the window in use, and is searched by keyboard",
  async ({ page, address, expect }) => {
    await openTerminal(page, address);
    const askSize = async (window: Page, name: string) => {
      await window.keyboard.type(`stty size; echo ${name}\r`);
      const answer = new RegExp(`(\\d+ \\d+)\\n${name}`);
      await expect.poll(() => readScreen(window)).toMatch(answer);
      return answer.exec(await readScreen(window))![1]!;
    };
    const wide = await askSize(page, "wide");
    // The size of a terminal before any page has drawn it.
    expect(wide).not.toBe("24 80");
    const other = await page.context().newPage();
    await other.setViewportSize({ width: 900, height: 500 });
    await other.goto(page.url());
    await expect.poll(() => readScreen(other)).toContain(wide);
    const narrow = await askSize(other, "narrow");
    expect(narrow).not.toBe(wide);
    await expect.poll(() => readScreen(page)).toContain(narrow);
    await other.close();

    // The first key brings the size of its window along.
    await page.keyboard.type("\r");
    await expect.poll(() => askSize(page, "again")).toBe(wide);
    await page.keyboard.press("ControlOrMeta+f");
    await page.keyboard.type("stty");
    await page
      .getByRole("status", { name: "Find matches" })
      .filter({ hasText: /^\d+ of \d+$/ })
      .waitFor();
    await page.keyboard.press("Escape");
    await page.keyboard.type("echo back in the shell\r");
    await expect.poll(() => readScreen(page)).toContain("\nback in the shell");

    // Once a phone's key has pasted, the next one is the terminal's.
    await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
    await page.evaluate(() => navigator.clipboard.writeText("echo pasted"));
    await page.setViewportSize({ width: 390, height: 800 });
    await page.getByRole("button", { name: "Paste" }).click();
    await expect.poll(() => readScreen(page)).toContain("echo pasted");
    await page.keyboard.press("Enter");
    await expect.poll(() => readScreen(page)).toContain("\npasted");
  },
);

appTest("a terminal whose emulator can't be loaded says so, and can be tried again", async ({ browser, address }) => {
  // A page of its own, whose console may tell of the failure.
  const page = await browser.newPage();
  await page.route(/terminal-screen/, (route) => route.abort(), { times: 1 });
  await page.goto(address);
  await page.getByRole("button", { name: /^newer-node/ }).click();
  await page.getByRole("textbox", { name: "Message agent..." }).waitFor();
  await page.keyboard.press("Control+Shift+T");
  await page.getByText("Couldn't load the terminal").waitFor();
  await page.getByRole("button", { name: "Retry" }).click();
  await page.locator(".xterm-rows").waitFor();
  await page.close();
});

appTest("on a Mac Ctrl+C stops a program, whatever is selected", async ({ browser, address, expect }) => {
  const page = await browser.newPage({ userAgent: "Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)" });
  await page.goto(address);
  await page.getByRole("button", { name: /^newer-node/ }).click();
  await page.getByRole("textbox", { name: "Message agent..." }).waitFor();
  await page.keyboard.press("Meta+Shift+T");
  await page.keyboard.type("clear; echo selected; cat\r");
  const seen = (text: RegExp) => expect.poll(() => readScreen(page)).toMatch(text);
  await seen(/^selected/);
  const { x, y } = (await page.locator(".xterm-rows").boundingBox())!;
  await page.mouse.dblclick(x + 10, y + 5);
  await page.keyboard.press("Control+c");
  await seen(/\^C/);
  await page.close();
});
