import { setTimeout as wait } from "node:timers/promises";
import type { Page } from "playwright-core";
import { letPageRest, openDemoPage } from "./demo-page.ts";
import { followModules } from "./follow-modules.ts";
import { withLibrariesPage } from "./libraries-page.ts";
import { findStores, loadAll } from "./long-conversation.ts";
import type { Row } from "./row.ts";
import { watchWork } from "./watch-work.ts";

const rounds = 8;
/** In pixels a second: how fast a person scrolls who looks for something. */
const speed = 4000;
const distance = 12_000;

const wide = { size: { width: 1280, height: 720 }, slowdown: 1 };
const phone = { size: { width: 390, height: 844 }, slowdown: 4 };
type Screen = typeof wide;

interface Frames {
  count: number;
  /** Those in which a part of the view had no rows. */
  blank: number;
  /** In frames of the screen: what a browser tells in ms is never quite the same. */
  longest: number;
}

/** Counts the frames of the list on screen, as they are painted. Runs in the page. */
function watchFrames(selector: string): void {
  const list = [...document.querySelectorAll(selector)].find((element) => element.checkVisibility())!;
  const content = list.firstElementChild!;
  const frames: Frames = { count: 0, blank: 0, longest: 0 };
  let last: number | undefined;
  let painted: { rowsTop: number; scrollTop: number } | undefined;
  Object.assign(globalThis, {
    startFrames() {
      Object.assign(frames, { count: 0, blank: 0, longest: 0 });
      last = undefined;
      return frames;
    },
    frames,
  });
  list.addEventListener(
    "scroll",
    () => {
      // So far the view has moved over what was painted last.
      const gap = painted ? painted.rowsTop + painted.scrollTop - list.scrollTop : 0;
      if (gap > 1 && list.scrollTop > 60) frames.blank += 1;
      painted = undefined;
    },
    { capture: true },
  );
  const look = (now: number) => {
    requestAnimationFrame(look);
    frames.count += 1;
    if (last !== undefined) frames.longest = Math.max(frames.longest, Math.round((now - last) / (1000 / 60)));
    last = now;
    const row = content.querySelector("[data-history-row-id]");
    if (!row) return;
    // A new observer tells where things stand after the last layout, right before the paint.
    const observer = new IntersectionObserver(
      (entries) => {
        observer.disconnect();
        const [top, rowsTop] = [content, row].map(
          (element) =>
            entries.find(({ target }) => target === element)!.boundingClientRect.top - entries[0]!.rootBounds!.top,
        );
        painted = { rowsTop: rowsTop!, scrollTop: -top! };
      },
      { root: list },
    );
    observer.observe(content);
    observer.observe(row);
  };
  requestAnimationFrame(look);
}

/**
 * Scrolls on and on. Gives the main thread's ms a frame and the longest frame, both of the quickest way: whatever else
 * the machine does only adds to it. And the share of blank frames in all.
 */
async function scroll(page: Page, { screen, up }: { screen: Screen; up: boolean }) {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: screen.slowdown });
  const readWork = await watchWork(page);
  const all: (Frames & { work: number })[] = [];
  for (let round = 0; round < rounds; round += 1) {
    await letPageRest(page, 300);
    const before = await readWork();
    await page.evaluate("startFrames()");
    await devtools.send("Input.synthesizeScrollGesture", {
      x: 200 + screen.size.width / 4,
      y: 300,
      yDistance: up ? distance : -distance,
      speed,
      gestureSourceType: "mouse",
      preventFling: true,
    });
    const frames = await page.evaluate<Frames>("frames");
    all.push({ ...frames, work: (await readWork()) - before });
  }
  // The first way begins where everything is drawn already.
  const [, ...later] = all;
  const sum = (key: "count" | "blank" | "work") => all.reduce((total, frames) => total + frames[key], 0);
  return {
    work: Math.min(...later.map(({ work, count }) => work / count)),
    longest: Math.min(...later.map(({ longest }) => longest)),
    blank: sum("blank") / sum("count"),
  };
}

async function scrollConversation(screen: Screen) {
  const { daemon, page, close } = await openDemoPage();
  const agent = daemon.host.world.agents.all.find(({ snapshot }) => snapshot.title?.startsWith("Every dinner"))!;
  await page.addInitScript(findStores);
  await page.addInitScript(followModules);
  await page.goto(`http://127.0.0.1:${daemon.port}`);
  await page.getByRole("button", { name: /\bmain\b/ }).click();
  await page.getByText("Commit the change?").waitFor();
  await loadAll(page, agent.snapshot.id);
  await page.getByRole("tab", { name: /^Every dinner/ }).click();
  await page.setViewportSize(screen.size);
  await wait(1500);
  await page.evaluate(watchFrames, "[data-testid=conversation]");
  const scrolled = await scroll(page, { screen, up: true });
  const elements = await page.evaluate(() => document.querySelectorAll("*").length);
  await close();
  return { ...scrolled, elements };
}

/** The same way through as many rows of plain text, in the libraries' own list. */
async function scrollPlainList(pages: string, screen: Screen) {
  const { daemon, page, close } = await openDemoPage({ pages });
  await page.setViewportSize(screen.size);
  await page.goto(`http://127.0.0.1:${daemon.port}/#list`);
  await page.getByTestId("plain-row").first().waitFor();
  await page.evaluate(watchFrames, "[data-testid=plain-list]");
  const scrolled = await scroll(page, { screen, up: false });
  await close();
  return scrolled;
}

/** Scrolling up in the longest conversation, all of which is on the device. */
export async function scrolling(): Promise<Row[]> {
  const [plainWide, plainPhone] = await withLibrariesPage(
    async (pages) => [await scrollPlainList(pages, wide), await scrollPlainList(pages, phone)] as const,
  );
  const onWide = await scrollConversation(wide);
  const onPhone = await scrollConversation(phone);
  return [
    {
      name: "scrolling up 10,000 entries: main thread a frame, over a list of plain rows",
      figure: onWide.work / plainWide.work,
      bound: 1.7,
    },
    { name: "scrolling up 10,000 entries: % of frames that are partly blank", figure: onWide.blank * 100, bound: 1 },
    {
      name: "the same at phone width on a slow processor: longest frame, over a list of plain rows",
      figure: onPhone.longest / plainPhone.longest,
      bound: 2,
    },
    { name: "the same: elements of the page after eight long scrolls", figure: onPhone.elements, bound: 2000 },
  ];
}
