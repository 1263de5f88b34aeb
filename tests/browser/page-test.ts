import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium, type Browser, type Page } from "playwright-core";
import { expect, inject, test } from "vitest";
import { startDaemon, type Daemon } from "../../daemon/daemon.ts";
import { quietChromium } from "../../scripts/find-chromium.ts";
import { playOlderBrowser } from "./older-browser.ts";

/** A busy machine takes its time. */
export const patienceMs = 90_000;

export interface PageFixtures {
  browser: Browser;
  /** A local daemon of the file's own, with a home of its own; it serves the pages. */
  daemon: Daemon;
  /** The address of the pages. */
  address: string;
  /** A fresh page; the test fails when its console shows an error or a warning. */
  page: Page;
}

/** A test's pages live for seconds: what a browser does to make scripts faster later would cost more than it saves. */
const plainScripts = "--js-flags=--single-threaded --no-opt --no-maglev --min-semi-space-size=16 --liftoff-only";

/** A workspace opens on the agent that waits for a person, and on any of them while none does. */
async function whenMainWaits({ host }: Daemon): Promise<void> {
  const { agents, workspaces } = host.world;
  const main = workspaces.directory.entries.find(({ name }) => name === "main")!;
  await Promise.all(agents.inWorkspace(main.id).map(({ id }) => agents.whenSettled(id)));
}

/** A test in Chromium, against the app as it ships or against the gallery of its controls. */
function pageTest(pages: "app" | "gallery") {
  return test.extend<PageFixtures>({
    browser: [
      // oxlint-disable-next-line no-empty-pattern -- the runner reads the names of the fixtures that are needed
      async ({}, give) => {
        const args = [...quietChromium, plainScripts];
        const browser = await chromium.launch({ executablePath: inject("chromium"), args });
        const newContext = browser.newContext.bind(browser);
        browser.newContext = async (options) => {
          const context = await newContext(options);
          context.setDefaultTimeout(patienceMs);
          await context.addInitScript(playOlderBrowser);
          return context;
        };
        await give(browser);
        await browser.close();
      },
      { scope: "file" },
    ],
    daemon: [
      // oxlint-disable-next-line no-empty-pattern
      async ({}, give) => {
        const home = await mkdtemp(join(tmpdir(), "ruvak-"));
        const dist = inject("pages")[pages];
        const daemon = await startDaemon({ port: 0, dist, home, speed: Infinity, demo: pages === "app" });
        if (pages === "app") await whenMainWaits(daemon);
        await give(daemon);
        await daemon.close();
        await rm(home, { recursive: true });
      },
      { scope: "file" },
    ],
    address: async ({ daemon }, give) => give(`http://127.0.0.1:${daemon.port}`),
    page: async ({ browser }, give) => {
      const context = await browser.newContext();
      const page = await context.newPage();
      const problems: string[] = [];
      page.on("pageerror", (error) => problems.push(String(error)));
      page.on("console", (message) => {
        // A page that was left while it made its database makes it anew.
        if (message.text() === "Disassociating file with bad digest.") return;
        // A test that cuts the line also cuts off what the page was fetching ahead; it asks again when it needs that.
        if (message.text().endsWith("net::ERR_INTERNET_DISCONNECTED")) return;
        if (message.type() === "error" || message.type() === "warning") problems.push(message.text());
      });
      await give(page);
      await context.close();
      expect(problems).toEqual([]);
    },
  });
}

export const appTest = pageTest("app");
export const galleryTest = pageTest("gallery");
