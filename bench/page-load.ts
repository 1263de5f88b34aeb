import { buildWeb } from "../scripts/build-app.ts";
import { dist } from "../daemon/settings.ts";
import { openDemoPage } from "./demo-page.ts";
import type { Row } from "./row.ts";

interface FirstText {
  /** Of everything that had been asked for by then, as it came over the line. */
  bytes: number;
  modules: number;
}

/**
 * Notes what it took until the app's first text stood in the page. The bundler defines each module through `__d`, so
 * that those can be counted which have run.
 */
function watchFirstText(): void {
  type Define = (factory: (...args: unknown[]) => unknown, ...rest: unknown[]) => void;
  let define: Define | undefined;
  let modules = 0;
  Object.defineProperty(globalThis, "__d", {
    set: (real: Define) => {
      define = real;
    },
    get:
      (): Define =>
      (factory, ...rest) =>
        define?.(
          (...args) => {
            modules += 1;
            return factory(...args);
          },
          ...rest,
        ),
  });
  const look = () => {
    if (!document.querySelector("#root")?.textContent) return requestAnimationFrame(look);
    const files = [...performance.getEntriesByType("navigation"), ...performance.getEntriesByType("resource")];
    const bytes = files.reduce((sum, file) => sum + (file as PerformanceResourceTiming).transferSize, 0);
    return Object.assign(globalThis, { firstText: { bytes, modules } });
  };
  requestAnimationFrame(look);
}

/** What somebody waits for who opens the page for the first time. */
export async function pageLoad(): Promise<Row[]> {
  buildWeb({ dist });
  const { daemon, page, close } = await openDemoPage();
  await page.addInitScript(watchFirstText);
  await page.goto(`http://127.0.0.1:${daemon.port}`);
  await page.waitForFunction("globalThis.firstText", undefined, { timeout: 0 });
  const { bytes, modules } = await page.evaluate<FirstText>("firstText");
  await close();
  return [
    { name: "before the first text: KB that the daemon has sent", figure: bytes / 1000, bound: 800 },
    { name: "before the first text: modules that have run", figure: modules, bound: 1500 },
  ];
}
