import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { chromium, type Page } from "playwright-core";
import { startDaemon, type Daemon } from "../daemon/daemon.ts";
import { dist } from "../daemon/settings.ts";
import { findChromium, quietChromium } from "../scripts/find-chromium.ts";

interface DemoPage {
  daemon: Daemon;
  /** A page that has loaded nothing yet. */
  page: Page;
  /** Another one, which knows nothing of the first. */
  openPage: () => Promise<Page>;
  close: () => Promise<void>;
}

/** A busy machine takes its time, and what is measured here are no seconds. Only what hangs is given up. */
const patienceMs = 300_000;

/** A page for the app as it ships, and a daemon of its own with the demo's project. */
export async function openDemoPage({ speed = Infinity, pages = dist, workspaces = 0 } = {}): Promise<DemoPage> {
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  const daemon = await startDaemon({ port: 0, dist: pages, home, speed, demo: true, workspaces });
  const browser = await chromium.launch({ executablePath: findChromium(), args: quietChromium, timeout: patienceMs });
  async function openPage(): Promise<Page> {
    const context = await browser.newContext();
    context.setDefaultTimeout(patienceMs);
    return context.newPage();
  }
  return {
    daemon,
    page: await openPage(),
    openPage,
    async close() {
      await browser.close();
      await daemon.close();
      await rm(home, { recursive: true, maxRetries: 10 });
    },
  };
}

/** Waits until the page has done what it has to do: so long, and until it says itself that nothing is left. */
export async function letPageRest(page: Page, atLeastMs: number): Promise<void> {
  await wait(atLeastMs);
  await page.evaluate(() => new Promise((resolve) => requestIdleCallback(resolve)));
}
