import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { gzipSync } from "node:zlib";
import { chromium, type Response } from "playwright-core";
import { startDaemon } from "../daemon/daemon.ts";
import { dist } from "../daemon/settings.ts";
import { buildWeb } from "../scripts/build-web.ts";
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

/** What the first screen costs before anything is cached. */
export async function pageLoad(): Promise<Row[]> {
  buildWeb({ dist, gallery: false });
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  const daemon = await startDaemon({ port: 0, dist, home });
  const browser = await chromium.launch({ executablePath: findChromium(), args: quietChromium });
  const page = await browser.newPage();
  const scripts: Response[] = [];
  page.on("response", (response) => {
    if (response.url().endsWith(".js")) scripts.push(response);
  });
  await page.addInitScript(countModules);
  await page.goto(`http://127.0.0.1:${daemon.port}`, { waitUntil: "networkidle" });
  const modules = Number(await page.evaluate("modulesAtFirstText"));
  const sizes = await Promise.all(scripts.map(async (script) => gzipSync(await script.body()).length));
  await browser.close();
  await daemon.close();
  await rm(home, { recursive: true });
  return [
    { name: "first screen: JavaScript (KB, gzip)", figure: sizes.reduce((a, b) => a + b, 0) / 1000, bound: 450 },
    { name: "first screen: modules run before the first text", figure: modules, bound: 1200 },
  ];
}
