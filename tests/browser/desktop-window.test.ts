/*
 * Checks what the app does as a desktop window without a frame of the system's: room for the
 * window's buttons, a header that drags the window, maximizing and closing, keys pressed in
 * browser tabs, and loading anew. Each test starts a shell on the test daemon's port, installs the
 * bridge for a chosen platform before it opens the app, and ends the shell last. The test of the
 * window buttons launches a browser of its own.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium, type Page } from "playwright-core";
import { inject, onTestFinished } from "vitest";
import { installBridge, type BridgeOptions } from "../../desktop/bridge.ts";
import { createDesktopShell } from "../../desktop/shell.ts";
import { quietChromium } from "../../scripts/find-chromium.ts";
import { appTest, patienceMs } from "./page-test.ts";

/** What can be read or pressed and lies under the window's own buttons. */
function findCovered(): string[] {
  // Either selector will do, as the buttons differ by platform. With neither in the page the next
  // line throws, so a missing set of buttons can't pass for nothing covered.
  const buttons = document.querySelector("#traffic-lights, [data-testid=desktop-window-controls]")!;
  const { left, top, width, height } = buttons.getBoundingClientRect();
  const covered = new Set<Element>();
  // Probes points 6 pixels apart across the buttons. `elementsFromPoint` gives every layer at a
  // point, so it also finds what lies beneath the buttons and not just what is on top.
  for (let x = left; x < left + width; x += 6)
    for (let y = top; y < top + height; y += 6)
      for (const element of document.elementsFromPoint(x, y)) {
        // Counts just the text directly inside an element. Otherwise each container up to the body
        // would be reported for text that is somewhere else in it.
        const isText = [...element.childNodes].some(
          (node) => node.nodeType === Node.TEXT_NODE && node.nodeValue?.trim(),
        );
        // The main and navigation landmarks are areas, not controls, and may reach under the
        // buttons.
        const isControl = element.matches("a, button, input, [role]:not([role=main], [role=navigation])");
        if ((isText || isControl) && !buttons.contains(element)) covered.add(element);
      }
  // The start of the markup is enough to tell from a failed comparison which element was in the
  // way.
  return [...covered].map((element) => element.outerHTML.slice(0, 200));
}

/**
 * Runs in the page. "drag" means that the element moves the window, "no-drag" that it takes
 * presses itself.
 */
const readRegion = (element: Element) => getComputedStyle(element).getPropertyValue("-webkit-app-region");

/** Gives back what ends the shell. */
async function startShell(page: Page, port: number, options: BridgeOptions) {
  const home = await mkdtemp(join(tmpdir(), "ruvak shell-"));
  const shell = await createDesktopShell({ port, home, version: "1.0.0", emit: () => {} });
  await installBridge(page, shell.invoke, options);
  // The shell is closed before its home folder is removed, so it is not running when its files go.
  return async () => {
    await shell.close();
    await rm(home, { recursive: true });
  };
}

appTest.for(["darwin", "win32", "linux"] as const)(
  "on %s nothing lies under the window's buttons, and the header moves the window",
  async (platform, { page, address, daemon, expect }) => {
    const stopShell = await startShell(page, daemon.port, { platform });
    await page.goto(address);
    await page.getByRole("button", { name: /(^|, )main/ }).click();
    const header = page.getByTestId("composer-dock-header").filter({ visible: true });
    const toggle = page.getByTestId("menu-button").filter({ visible: true });
    // The same checks run in a wide and in a narrow window.
    for (const width of [1280, 390]) {
      await page.setViewportSize({ width, height: 720 });
      await header.getByRole("heading", { name: "main" }).waitFor();
      await expect.poll(() => header.locator("div > div").first().evaluate(readRegion)).toBe("drag");
      await expect.poll(() => toggle.evaluate(readRegion)).toBe("no-drag");
      await expect.poll(() => page.evaluate(findCovered)).toEqual([]);
      // The menu may start open or closed. Its state is read first and must then change, so that
      // both states are probed for covered elements at each width.
      const isOpen = await toggle.getAttribute("aria-expanded");
      await toggle.click();
      await expect.poll(() => toggle.getAttribute("aria-expanded")).not.toBe(isOpen);
      await expect.poll(() => page.evaluate(findCovered)).toEqual([]);
    }
    await stopShell();
  },
);

appTest("the app's own buttons maximize, restore and close the window", async ({ address, daemon }) => {
  // The other tests' browser has no windows.
  const browser = await chromium.launch({ executablePath: inject("windowedChromium"), args: quietChromium });
  onTestFinished(() => browser.close());
  // Without a size of the test's own the page has that of its window.
  const context = await browser.newContext({ viewport: null });
  context.setDefaultTimeout(patienceMs);
  const page = await context.newPage();
  const daemonEnds = Promise.withResolvers<void>();
  // Quitting waits on a promise that the test holds. That keeps the window open long enough to see
  // the notice below.
  const stopShell = await startShell(page, daemon.port, { platform: "linux", quit: () => daemonEnds.promise });
  await page.goto(address);
  await page.getByRole("button", { name: "Maximize" }).click();
  await page.getByRole("button", { name: "Restore" }).click();
  await page.getByRole("button", { name: "Maximize" }).waitFor();
  // Listens before the press, so that the closing can't happen unnoticed.
  const closed = page.waitForEvent("close");
  await page.getByRole("button", { name: "Close", exact: true }).click();
  await page.getByText("Quitting Ruvak").waitFor();
  // Only now may the shell finish quitting, after which the page has to close by itself.
  daemonEnds.resolve();
  await closed;
  await stopShell();
});

appTest(
  "a page in a browser tab keeps its keys, except for the app's shortcuts",
  async ({ page, address, daemon, expect }) => {
    const stopShell = await startShell(page, daemon.port, { platform: "linux" });
    await page.goto(address);
    await page.getByRole("button", { name: /(^|, )main/ }).waitFor();
    await page.evaluate(() => {
      // Chromium has no webview element of its own, so this is a plain element with a frame
      // inside. The frame's sandbox gives it a foreign origin, and its field adds each one-letter
      // key it receives to its title.
      const tab = document.createElement("webview");
      tab.dataset["ruvakBrowserId"] = "tab";
      tab.innerHTML = `<iframe sandbox="allow-scripts" srcdoc="<input onkeydown='if (event.key.length === 1) title += event.key'>"></iframe>`;
      document.body.append(tab);
    });
    const field = page.frameLocator("webview iframe").getByRole("textbox");
    const commands = page.getByRole("dialog", { name: "Actions" });
    await field.press("a");
    await field.press("Control+k");
    await commands.waitFor();
    await page.keyboard.press("Escape");
    await commands.waitFor({ state: "hidden" });
    await field.press("Control+a");
    // "a" gave the first letter, Control+K went to the app and left no "k", and Control+A reached
    // the field as the second "a".
    expect(await field.getAttribute("title")).toBe("aa");
    await stopShell();
  },
);

appTest(
  "a window that is loaded anew stays at its screen while its daemon starts",
  async ({ page, address, daemon }) => {
    const stopShell = await startShell(page, daemon.port, { platform: "linux" });
    // Opens the History screen by its address, as a reload would, instead of coming to it from the
    // start screen.
    await page.goto(`${address}/sessions`);
    await page.getByRole("heading", { name: "History" }).waitFor();
    await stopShell();
  },
);
