import type { Page, Request } from "playwright-core";
import { dist } from "../daemon/settings.ts";
import { buildWeb } from "../scripts/build-app.ts";
import { openDemoPage } from "./demo-page.ts";
import { withLibrariesPage } from "./libraries-page.ts";
import type { Row } from "./row.ts";

/** A phone out of doors: so many bytes a second, so long to the daemon and back, and a quarter of this processor. */
const line = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 100_000 };
const slowdown = 4;
const visits = 4;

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
  const scripts: Request[] = [];
  page.on("request", (request) => request.resourceType() === "script" && scripts.push(request));
  /** It draws the turns, and comes together with all else that a conversation needs. */
  const piece = page.waitForResponse(
    async (response) => response.url().endsWith(".js") && (await response.text()).includes("turn-working-elapsed"),
  );
  await page.goto(url);
  await page.waitForFunction("globalThis.firstTextAt");
  const text = await page.evaluate<number>("firstTextAt");
  if (!hasConversations) {
    piece.catch(() => {}); // It ends with the page.
    return { text, conversation: 0 };
  }
  // One import asks for all of its files in one go, and the largest come last.
  const { startTime } = (await piece).request().timing();
  const files = scripts.filter((request) => Math.abs(request.timing().startTime - startTime) < 100);
  await Promise.all(files.map(async (request) => (await request.response())!.finished()));
  const conversation = await page.evaluate(
    (names) => {
      const loaded = performance.getEntriesByType("resource") as PerformanceResourceTiming[];
      return Math.max(...loaded.filter(({ name }) => names.includes(name)).map(({ responseEnd }) => responseEnd));
    },
    files.map((request) => request.url()),
  );
  return { text, conversation };
}

/** The quickest of a few: whatever else the machine does only adds to it. */
const quickest = (visited: FirstVisit[]): FirstVisit => ({
  text: Math.min(...visited.map(({ text }) => text)),
  conversation: Math.min(...visited.map(({ conversation }) => conversation)),
});

/** Visits both in turn, since a machine is not always equally quick. */
async function compare(librariesPages: string): Promise<{ app: FirstVisit; libraries: FirstVisit }> {
  const pages = [await openDemoPage(), await openDemoPage({ pages: librariesPages })];
  const visited: FirstVisit[][] = pages.map(() => []);
  for (let round = 0; round < visits; round += 1) {
    for (const [index, { daemon, openPage }] of pages.entries()) {
      const page = await openPage();
      visited[index]!.push(await visitOnce(page, `http://127.0.0.1:${daemon.port}`, index === 0));
      await page.context().close();
    }
  }
  for (const { close } of pages) await close();
  const [app, libraries] = visited.map(quickest);
  return { app: app!, libraries: libraries! };
}

/** How long a first visit to the page takes on a phone with a slow line. */
export async function firstVisit(): Promise<Row[]> {
  buildWeb({ dist });
  const { app, libraries } = await withLibrariesPage(compare);
  const over = "time over the first text of a page with the libraries only";
  return [
    { name: `first visit on a slow phone's line, first text: ${over}`, figure: app.text / libraries.text, bound: 1.4 },
    {
      name: `first visit on a slow phone's line, the conversation's code: ${over}`,
      figure: app.conversation / libraries.text,
      bound: 2.4,
    },
  ];
}
