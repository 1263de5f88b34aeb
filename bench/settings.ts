/*
 * Drives the demo page in a browser and returns figures for three things: sidebar entries that are
 * replaced, writes to one storage key, and the time a theme takes to show. An init script has to
 * be in place before the page is opened, because the write counter is a global of the page that
 * later steps reset and read by name. All steps share one page and build on each other: the theme
 * is timed with one workspace open, then again once ten are.
 */
import type { Page } from "playwright-core";
import { letPageRest, openDemoPage } from "./demo-page.ts";
import type { Row } from "./row.ts";

const OPEN_WORKSPACES = 10;
/**
 * Has to be even: the rounds take Dark and Light by turns, so six end on Light and the next call
 * can begin with Dark again.
 */
const ROUNDS = 6;

/** Counts how often the settings are written. */
function watchWrites(): void {
  // Being a global, the counter can be reached as plain `writes` from the strings that countWrites
  // evaluates.
  const page = Object.assign(globalThis, { writes: 0 });
  // oxlint-disable-next-line typescript/unbound-method -- called on its own storage below
  const write = Storage.prototype.setItem;
  // Local and session storage share this prototype, so a write of the key to either is counted.
  // The real method still runs, on the storage it was called on.
  Storage.prototype.setItem = function setItem(key: string, value: string) {
    if (key === "@ruvak:app-settings") page.writes += 1;
    write.call(this, key, value);
  };
}

const choosePage = (page: Page, name: string) =>
  page.getByRole("navigation", { name: "Settings" }).getByRole("button", { name, exact: true }).click();

/** How many entries of the sidebar have to be made anew while a person goes through the pages. */
async function countNewEntries(page: Page): Promise<number> {
  // A locator looks its elements up at each use, so the last line sees the buttons that stand
  // there by then.
  const entries = page.getByRole("navigation", { name: "Settings" }).getByRole("button");
  // The mark is a property of the element object, which a newly made element lacks even if it
  // looks the same.
  await entries.evaluateAll((all) => all.forEach((entry) => Object.assign(entry, { isOld: true })));
  for (const name of ["About", "Host", "Diagnostics", "Agents", "Appearance"]) {
    await choosePage(page, name);
    await page.getByRole("heading", { name, exact: true, level: 1 }).waitFor();
  }
  return entries.evaluateAll((all) => all.filter((entry) => !("isOld" in entry)).length);
}

async function countWrites(page: Page, act: () => Promise<void>): Promise<number> {
  // Lets writes that are still due from earlier steps happen before the counter goes back to zero.
  await letPageRest(page, 200);
  await page.evaluate("writes = 0");
  await act();
  // Leaves time for writes that come some while after the act.
  await letPageRest(page, 500);
  return page.evaluate<number>("writes");
}

/** From the press on a theme to the frame that has its colours; the quickest, since whatever else runs only adds to it. */
async function timeTheme(page: Page): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    await page.getByRole("button", { name: /^Theme:/ }).click();
    const choice = page.getByRole("menuitemcheckbox", { name: round % 2 ? "Light" : "Dark", exact: true });
    await choice.waitFor();
    await letPageRest(page, 300);
    times.push(
      await choice.evaluate(async (item) => {
        const title = document.querySelector('h1[aria-level="1"]')!;
        // Takes the colour as a string now; the style object itself would follow the change.
        const { color } = getComputedStyle(title);
        const start = performance.now();
        (item as HTMLElement).click();
        // A frame callback runs before its frame is painted, and the timeout inside it after that,
        // so the time takes in the work of the frame. The loop ends only when the title's colour
        // differs, so each choice must really change the theme.
        do await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
        while (getComputedStyle(title).color === color);
        return performance.now() - start;
      }),
    );
  }
  return Math.min(...times);
}

/** What a choice in the settings costs, and what lies open behind them adds to it. */
export async function settings(): Promise<Row[]> {
  const { daemon, page, close } = await openDemoPage({ workspaces: OPEN_WORKSPACES });
  await page.addInitScript(watchWrites);
  // The first theme to be timed is Dark, which has to differ from what the page starts with.
  await page.emulateMedia({ colorScheme: "light" });
  await page.goto(`http://127.0.0.1:${daemon.port}`);
  const openNextWorkspace = async () => {
    // Read before the key press, since the press may return before the address has changed.
    const before = page.url();
    await page.keyboard.press("Alt+]");
    await page.waitForURL((address) => address.href !== before);
    await letPageRest(page, 300);
  };
  const openAppearance = async () => {
    await page.keyboard.press("Control+,");
    await choosePage(page, "Appearance");
  };

  await page.getByRole("button", { name: /\bmain\b/ }).click();
  await page.waitForURL(/workspace/);
  await openAppearance();
  const newEntries = await countNewEntries(page);
  const size = page.getByRole("textbox", { name: "Code size" });
  // Three cases in order: typing alone, leaving with Enter, and entering the 15 that is there
  // already. Only the second may write.
  const typed = await countWrites(page, () => size.fill("15"));
  const left = await countWrites(page, () => size.press("Enter"));
  const again = await countWrites(page, async () => {
    await size.fill("15");
    await size.press("Enter");
  });
  const one = await timeTheme(page);
  await page.getByRole("button", { name: "Back to workspace" }).click();
  // One workspace is open from the first click, so nine presses make ten.
  for (let number = 1; number < OPEN_WORKSPACES; number += 1) await openNextWorkspace();
  await openAppearance();
  const many = await timeTheme(page);
  await close();
  return [
    { name: "a page of the settings: entries of their sidebar made anew", figure: newEntries, bound: 0 },
    { name: "a choice in the settings: writes", figure: left, bound: 1 },
    { name: "typing in the settings, and what stood there already: writes", figure: typed + again, bound: 0 },
    { name: "from a press on a theme to its colours, with ten open workspaces over one", figure: many / one, bound: 2 },
  ];
}
