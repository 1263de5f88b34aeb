import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium, type Page } from "playwright-core";
import { build, type Rollup } from "vite";
import { startDaemon } from "../daemon/daemon.ts";
import { buildPages, pages } from "../scripts/build-pages.ts";
import { findChromium, quietChromium } from "../scripts/find-chromium.ts";
import type { CheckoutDiffFile } from "../src/protocol/checkout-records.ts";
import { countDraws, prepareToCountDraws } from "./count-draws.ts";
import { letPageRest } from "./demo-page.ts";
import type { Row } from "./row.ts";

const ROUNDS = 5;
const ownView = "[data-testid=git-diff-scroll]";

interface OtherView {
  /** Runs its modules, as the app's own run when they are first used. */
  loadMergeView: () => void;
  openMergeView: (isSplit: boolean, original: string, changed: string, parent: HTMLElement) => void;
  openIt: () => void;
  largeDiff: CheckoutDiffFile[];
}

async function bundleMergeView(): Promise<string> {
  const input = join(import.meta.dirname, "bare-merge-view.ts");
  const options = { rollupOptions: { input, output: { format: "iife" as const } }, write: false, modulePreload: false };
  const result = (await build({ configFile: false, logLevel: "error", build: options })) as Rollup.RollupOutput;
  return result.output[0].code;
}

/** How long the page itself works while something happens, in seconds: that hardly depends on what else the machine does. */
async function measureWork(page: Page, act: () => Promise<unknown>): Promise<number> {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Performance.enable", { timeDomain: "threadTicks" });
  const readWork = async () => {
    const { metrics } = await devtools.send("Performance.getMetrics");
    return metrics.find(({ name }) => name === "TaskDuration")!.value;
  };
  await letPageRest(page, 500);
  const before = await readWork();
  await act();
  const work = (await readWork()) - before;
  await devtools.detach();
  return work;
}

/** Until the first frame with lines in it is painted. */
const openOwn = (page: Page) =>
  page.evaluate(async () => {
    [...document.querySelectorAll("button")].find(({ textContent }) => textContent === "Open")!.click();
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    if (!document.querySelector("canvas")) throw new Error("The first frame shows no lines.");
  });

/** It stands where the own view would: the page has as much to do with what happens in it. */
async function prepareOther(page: Page, script: string, isSplit: boolean): Promise<void> {
  await page.addScriptTag({ content: `window.loadMergeView = () => {${script}}` });
  await page.evaluate((isSideBySide) => {
    const other = window as unknown as OtherView;
    const lines = other.largeDiff.flatMap(({ hunks }) => hunks.flatMap((hunk) => hunk.lines));
    const textWithout = (type: string) =>
      lines.flatMap((line) => (line.type === type ? [] : [line.content])).join("\n");
    const box = document.createElement("div");
    box.style.cssText = "position: absolute; left: 0; top: 0; width: 926px; height: 638px; background: white";
    document.querySelector("[data-testid=large-diff]")!.append(box);
    const [original, changed] = [textWithout("add"), textWithout("remove")];
    other.openIt = () => {
      other.loadMergeView();
      other.openMergeView(isSideBySide, original, changed, box);
    };
  }, isSplit);
}

const openOther = (page: Page) =>
  page.evaluate(async () => {
    (window as unknown as OtherView).openIt();
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  });

/** Through twenty views, by the mouse's wheel. */
async function scroll(page: Page, view: string): Promise<number> {
  await page.locator(view).hover();
  return measureWork(page, async () => {
    for (let turn = 0; turn < 100; turn += 1) {
      await page.mouse.wheel(0, 120);
      await page.waitForTimeout(16);
    }
    await letPageRest(page, 300);
  });
}

/** 50,000 changed lines in 100 files, here and in CodeMirror, each in a page of its own. */
export async function largeDiff(): Promise<Row[]> {
  buildPages("gallery");
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  const daemon = await startDaemon({ port: 0, dist: pages.gallery, home, speed: Infinity, demo: false });
  const browser = await chromium.launch({ executablePath: findChromium(), args: quietChromium });
  const script = await bundleMergeView();

  async function openPage(): Promise<Page> {
    const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
    await prepareToCountDraws(page);
    await page.goto(`http://127.0.0.1:${daemon.port}/large-diff`);
    await page.getByRole("button", { name: "Open", exact: true }).waitFor();
    return page;
  }

  async function compare(isSplit: boolean): Promise<Row[]> {
    const best = { own: Infinity, other: Infinity, ownScroll: Infinity, otherScroll: Infinity };
    let draws = 0;
    for (let round = 0; round < ROUNDS; round += 1) {
      const own = await openPage();
      if (isSplit) await own.getByRole("button", { name: "Layout", exact: true }).click();
      best.own = Math.min(best.own, await measureWork(own, () => openOwn(own)));
      const scrollTwoViews = () => own.locator(ownView).evaluate((element) => element.scrollBy(0, 1300));
      draws = Math.max(draws, await countDraws(own, ownView, scrollTwoViews));
      best.ownScroll = Math.min(best.ownScroll, await scroll(own, ownView));
      await own.close();
      const other = await openPage();
      await prepareOther(other, script, isSplit);
      best.other = Math.min(best.other, await measureWork(other, () => openOther(other)));
      best.otherScroll = Math.min(best.otherScroll, await scroll(other, isSplit ? ".cm-mergeView" : ".cm-scroller"));
      await other.close();
    }
    const name = `50,000 lines ${isSplit ? "side by side" : "of a diff"}`;
    return [
      { name: `${name}: work to open over half of CodeMirror's`, figure: best.own / best.other / 0.5, bound: 1 },
      { name: `${name}: work to scroll over CodeMirror's`, figure: best.ownScroll / best.otherScroll, bound: 1 },
      { name: `${name}: components drawn by two views of scrolling`, figure: draws, bound: 0 },
    ];
  }

  try {
    return [...(await compare(false)), ...(await compare(true))];
  } finally {
    await browser.close();
    await daemon.close();
    await rm(home, { recursive: true });
  }
}
