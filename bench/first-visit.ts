import type { Page } from "playwright-core";
import { dist } from "../daemon/settings.ts";
import { buildWeb } from "../scripts/build-app.ts";
import { openDemoPage } from "./demo-page.ts";
import { withLibrariesPage } from "./libraries-page.ts";
import type { Row } from "./row.ts";

/** A phone out of doors: so many bytes a second, so long to the daemon and back, and a quarter of this processor. */
const line = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 100_000 };
const slowdown = 4;
const visits = 3;

/** Each in ms since the page was asked for. */
interface FirstVisit {
  text: number;
  /** The code that draws conversations has come, with all that it needs. */
  conversation: number;
}

async function visitOnce(page: Page, url: string, hasConversations: boolean): Promise<FirstVisit> {
  await page.setViewportSize({ width: 390, height: 844 });
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Network.enable");
  await devtools.send("Network.emulateNetworkConditions", line);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: slowdown });
  await page.addInitScript(() => {
    const look = () => {
      if (!document.querySelector("#root")?.textContent) return requestAnimationFrame(look);
      return Object.assign(globalThis, { firstTextAt: performance.now() });
    };
    requestAnimationFrame(look);
  });
  /** It has the message field, and comes together with the rest. */
  const piece = page.waitForResponse(
    async (response) => response.url().endsWith(".js") && (await response.text()).includes("message-input-root"),
  );
  await page.goto(url);
  await page.waitForFunction("globalThis.firstTextAt");
  const text = await page.evaluate<number>("firstTextAt");
  if (!hasConversations) {
    piece.catch(() => {}); // It ends with the page.
    return { text, conversation: 0 };
  }
  const file = (await piece).url();
  const conversation = await page.evaluate((name) => {
    const files = performance.getEntriesByType("resource") as PerformanceResourceTiming[];
    const { startTime } = files.find((each) => each.name === name)!;
    // One import asks for all of its files in one go.
    const together = files.filter((each) => Math.abs(each.startTime - startTime) < 100);
    return Math.max(...together.map(({ responseEnd }) => responseEnd));
  }, file);
  return { text, conversation };
}

/** The quickest of a few: whatever else the machine does only adds to it. */
async function visit(pages: string, hasConversations: boolean): Promise<FirstVisit> {
  const { daemon, openPage, close } = await openDemoPage({ pages });
  const all: FirstVisit[] = [];
  while (all.length < visits) {
    const page = await openPage();
    all.push(await visitOnce(page, `http://127.0.0.1:${daemon.port}`, hasConversations));
    await page.context().close();
  }
  await close();
  return {
    text: Math.min(...all.map(({ text }) => text)),
    conversation: Math.min(...all.map(({ conversation }) => conversation)),
  };
}

/** What somebody waits for who opens the page for the first time, on a phone with a slow line. */
export async function firstVisit(): Promise<Row[]> {
  buildWeb({ dist });
  const app = await visit(dist, true);
  const libraries = await withLibrariesPage((pages) => visit(pages, false));
  const over = "time over the first text of a page with the libraries only";
  return [
    { name: `first visit on a slow phone's line, first text: ${over}`, figure: app.text / libraries.text, bound: 1.6 },
    {
      name: `first visit on a slow phone's line, the conversation's code: ${over}`,
      figure: app.conversation / libraries.text,
      bound: 2.8,
    },
  ];
}
