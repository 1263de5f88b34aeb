import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { gzipSync } from "node:zlib";
import { chromium, type Browser, type Response } from "playwright-core";
import { startDaemon } from "../daemon/daemon.ts";
import { dist } from "../daemon/settings.ts";
import { buildWeb } from "../scripts/build-app.ts";
import { findChromium, quietChromium } from "../scripts/find-chromium.ts";
import type { Row } from "./row.ts";

/** Counts the modules that have run when the first text is painted: the bundler defines each one through `__d`. */
function countModules(): void {
  type Define = (factory: (...args: unknown[]) => unknown, ...rest: unknown[]) => void;
  let define: Define | undefined;
  let count = 0;
  Object.defineProperty(globalThis, "__d", {
    set: (real: Define) => {
      define = real;
    },
    get:
      (): Define =>
      (factory, ...rest) =>
        define?.(
          (...args) => {
            count += 1;
            return factory(...args);
          },
          ...rest,
        ),
  });
  new PerformanceObserver(() => Object.assign(globalThis, { modulesAtFirstText: count })).observe({ type: "paint" });
}

/** What the page at "/" has loaded when it has come to rest, with nothing cached. */
async function load(browser: Browser, pages: string): Promise<{ scripts: number; modules: number }> {
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  const daemon = await startDaemon({ port: 0, dist: pages, home });
  const page = await browser.newPage();
  const scripts: Response[] = [];
  page.on("response", (response) => {
    if (response.url().endsWith(".js")) scripts.push(response);
  });
  await page.addInitScript(countModules);
  await page.goto(`http://127.0.0.1:${daemon.port}`, { waitUntil: "networkidle" });
  const modules = Number(await page.evaluate("modulesAtFirstText"));
  const sizes = await Promise.all(scripts.map(async (script) => gzipSync(await script.body()).length));
  await daemon.close();
  await rm(home, { recursive: true });
  return { scripts: sizes.reduce((a, b) => a + b, 0), modules };
}

/** What the first screen costs, and how much of it is not the providers around every screen. */
export async function pageLoad(): Promise<Row[]> {
  const bareDist = `${dist}-bare`;
  buildWeb({ dist });
  buildWeb({ dist: bareDist, routes: "bench/bare-page" });
  const browser = await chromium.launch({ executablePath: findChromium(), args: quietChromium });
  const app = await load(browser, dist);
  const bare = await load(browser, bareDist);
  await browser.close();
  return [
    { name: "first screen: KB of JavaScript, compressed", figure: app.scripts / 1000, bound: 800 },
    {
      name: "first screen: JavaScript over that of a bare page with the same providers",
      figure: app.scripts / bare.scripts,
      bound: 1.2,
    },
    { name: "first screen: modules run before the first text", figure: app.modules, bound: 1200 },
  ];
}
