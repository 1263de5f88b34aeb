import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium, type Page } from "playwright-core";
import { build, type Rollup } from "vite";
import { startDaemon } from "../daemon/daemon.ts";
import { dist } from "../daemon/settings.ts";
import { buildWeb } from "../scripts/build-app.ts";
import { findChromium, quietChromium } from "../scripts/find-chromium.ts";
import type { CheckoutDiffFile } from "../src/protocol/checkout-records.ts";
import { countDraws, prepareToCountDraws } from "./count-draws.ts";
import type { Row } from "./row.ts";

const ROUNDS = 5;
const ownView = "[data-testid=git-diff-scroll]";

interface OtherView {
  openMergeView: (original: string, doc: string, parent: HTMLElement) => void;
  largeDiff: CheckoutDiffFile[];
}

async function bundleMergeView(): Promise<string> {
  const input = join(import.meta.dirname, "bare-merge-view.ts");
  const options = { rollupOptions: { input, output: { format: "iife" as const } }, write: false, modulePreload: false };
  const result = (await build({ configFile: false, logLevel: "error", build: options })) as Rollup.RollupOutput;
  return result.output[0].code;
}

/** The time from the press to the painted frame. */
async function openOwn(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const button = [...document.querySelectorAll("button")].find(({ textContent }) => textContent === "Open")!;
    const start = performance.now();
    button.click();
    while (!document.querySelector("canvas")) await new Promise(requestAnimationFrame);
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    return performance.now() - start;
  });
}

async function openOther(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const other = window as unknown as OtherView;
    const lines = other.largeDiff.flatMap(({ hunks }) => hunks.flatMap((hunk) => hunk.lines));
    const textWithout = (type: string) =>
      lines.flatMap((line) => (line.type === type ? [] : [line.content])).join("\n");
    const [original, doc] = [textWithout("add"), textWithout("remove")];
    const box = document.createElement("div");
    box.style.cssText = "position: fixed; left: 17px; top: 100px; width: 926px; height: 638px; background: white";
    document.body.append(box);
    const start = performance.now();
    other.openMergeView(original, doc, box);
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    return performance.now() - start;
  });
}

/** How long the page works while it is scrolled through twenty views, in seconds. */
async function scroll(page: Page, selector: string): Promise<number> {
  const devtools = await page.context().newCDPSession(page);
  // What the page itself works, however busy the machine is.
  await devtools.send("Performance.enable", { timeDomain: "threadTicks" });
  const readWork = async () => {
    const { metrics } = await devtools.send("Performance.getMetrics");
    return metrics.find(({ name }) => name === "TaskDuration")!.value;
  };
  await page.waitForTimeout(500);
  const before = await readWork();
  await page.locator(selector).evaluate(async (view) => {
    for (let step = 0; step < 200; step += 1) {
      view.scrollTop += 64;
      await new Promise(requestAnimationFrame);
    }
  });
  return (await readWork()) - before;
}

/** 50,000 changed lines in 100 files, here and in CodeMirror, each in a page of its own. */
export async function largeDiff(): Promise<Row[]> {
  const gallery = join(dist, "../gallery");
  buildWeb({ dist: gallery, routes: "src/gallery" });
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  const daemon = await startDaemon({ port: 0, dist: gallery, home, speed: Infinity, demo: false });
  const browser = await chromium.launch({ executablePath: findChromium(), args: quietChromium });
  const script = await bundleMergeView();
  const best = { own: Infinity, other: Infinity, ownScroll: Infinity, otherScroll: Infinity };
  let draws = 0;
  try {
    const openPage = async () => {
      const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
      await prepareToCountDraws(page);
      await page.goto(`http://127.0.0.1:${daemon.port}/large-diff`);
      await page.getByRole("button", { name: "Open", exact: true }).waitFor();
      await page.waitForTimeout(500);
      return page;
    };
    for (let round = 0; round < ROUNDS; round += 1) {
      const own = await openPage();
      best.own = Math.min(best.own, await openOwn(own));
      best.ownScroll = Math.min(best.ownScroll, await scroll(own, ownView));
      const scrollTwoViews = () => own.locator(ownView).evaluate((element) => element.scrollBy(0, 1300));
      draws = Math.max(draws, await countDraws(own, ownView, scrollTwoViews));
      await own.close();
      const other = await openPage();
      await other.addScriptTag({ content: script });
      best.other = Math.min(best.other, await openOther(other));
      best.otherScroll = Math.min(best.otherScroll, await scroll(other, ".cm-scroller"));
      await other.close();
    }
  } finally {
    await browser.close();
    await daemon.close();
    await rm(home, { recursive: true });
  }
  console.log(best);
  return [
    {
      name: "a diff of 50,000 lines: time to open over half of CodeMirror's",
      figure: best.own / best.other / 0.5,
      bound: 1,
    },
    {
      name: "a diff of 50,000 lines: work to scroll over CodeMirror's",
      figure: best.ownScroll / best.otherScroll,
      bound: 1,
    },
    { name: "two views of scrolling in a long file: components drawn", figure: draws, bound: 0 },
  ];
}
