import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium, type Browser, type Page } from "playwright-core";
import { startDaemon, type Daemon } from "../daemon/daemon.ts";
import { dist } from "../daemon/settings.ts";
import { findChromium, quietChromium } from "../scripts/find-chromium.ts";

interface DemoPage {
  daemon: Daemon;
  browser: Browser;
  /** Still empty. */
  page: Page;
  close: () => Promise<void>;
}

/** A page for the app as it ships, and a daemon of its own with the demo's project. */
export async function openDemoPage(): Promise<DemoPage> {
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  const daemon = await startDaemon({ port: 0, dist, home, speed: Infinity, demo: true });
  const browser = await chromium.launch({ executablePath: findChromium(), args: quietChromium });
  const page = await browser.newPage();
  return {
    daemon,
    browser,
    page,
    async close() {
      await browser.close();
      await daemon.close();
      await rm(home, { recursive: true });
    },
  };
}
