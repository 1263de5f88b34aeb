/*
 * Compares the first opening of a workspace with opening it again after a visit to another, both
 * on a slowed processor. Each round takes a new page with its own browser context, so the first
 * opening is a first one each time. The quickest of three rounds counts on either side, since
 * other work on the machine only adds time.
 */
import type { Page } from "playwright-core";
import { letPageRest, openDemoPage } from "./demo-page.ts";
import type { Row } from "./row.ts";

const slowdown = 4;
const visits = 3;

/** From a press on a workspace in the sidebar until its conversation is there to be read, in ms. */
function open(page: Page, name: string, says: string): Promise<number> {
  return page.evaluate(
    async ([workspace, text]) => {
      const row = document.querySelector<HTMLElement>(
        `[data-testid^="sidebar-workspace-row"][aria-label^="${workspace}"]`,
      );
      // A message can be in the document without being visible, so its text alone does not show
      // that the workspace is open.
      const isShown = (message: Element) => message.checkVisibility() && message.textContent.includes(text!);
      const start = performance.now();
      row!.click();
      // At least one frame passes before the first look, so the click has had a chance to be
      // drawn.
      do await new Promise((resolve) => requestAnimationFrame(resolve));
      while (![...document.querySelectorAll('[data-testid="assistant-message"]')].some(isShown));
      return performance.now() - start;
    },
    [name, says],
  );
}

/** What the first workspace takes on a slow machine, beside one that has been open before. */
export async function firstWorkspace(): Promise<Row[]> {
  const { daemon, openPage, close } = await openDemoPage();
  const first: number[] = [];
  const again: number[] = [];
  while (first.length < visits) {
    const page = await openPage();
    await page.goto(`http://127.0.0.1:${daemon.port}`);
    await page.getByRole("button", { name: /^csv-export/ }).waitFor();
    await letPageRest(page, 3000);
    const devtools = await page.context().newCDPSession(page);
    // Slowed only now, so that loading the app is neither drawn out nor measured.
    await devtools.send("Emulation.setCPUThrottlingRate", { rate: slowdown });
    first.push(await open(page, "csv-export", "How should the file look?"));
    await letPageRest(page, 1000);
    // Another workspace has to come on screen, or the next press would open what is already there.
    await open(page, "newer-node", "");
    await letPageRest(page, 1000);
    again.push(await open(page, "csv-export", "How should the file look?"));
    await page.context().close();
  }
  await close();
  return [
    {
      name: "a workspace opened for the first time, on a slow processor: time over that of one opened before",
      figure: Math.min(...first) / Math.min(...again),
      bound: 12,
    },
  ];
}
