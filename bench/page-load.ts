import { dist } from "../daemon/settings.ts";
import { buildWeb } from "../scripts/build-app.ts";
import { openDemoPage } from "./demo-page.ts";
import { followModules } from "./follow-modules.ts";
import { withLibrariesPage } from "./libraries-page.ts";
import type { Row } from "./row.ts";

interface FirstText {
  /** When it stood there, in ms since the page was asked for. */
  at: number;
  /** Of everything that had been asked for by then, as it came over the line. */
  bytes: number;
  modules: number;
}

/** Notes what it took until the app's first text stood in the page. */
function watchFirstText(): void {
  let modules = 0;
  Object.assign(globalThis, {
    onModule() {
      modules += 1;
    },
  });
  const look = () => {
    if (!document.querySelector("#root")?.textContent) return requestAnimationFrame(look);
    const files = [...performance.getEntriesByType("navigation"), ...performance.getEntriesByType("resource")];
    const bytes = files.reduce((sum, file) => sum + (file as PerformanceResourceTiming).transferSize, 0);
    return Object.assign(globalThis, { firstText: { at: performance.now(), bytes, modules } });
  };
  requestAnimationFrame(look);
}

/** The quickest of a few first visits: whatever else the machine does only adds to it. */
async function visit(pages: string): Promise<FirstText> {
  const { daemon, openPage, close } = await openDemoPage({ pages });
  const visits: FirstText[] = [];
  while (visits.length < 5) {
    const page = await openPage();
    await page.addInitScript(watchFirstText);
    await page.addInitScript(followModules);
    await page.goto(`http://127.0.0.1:${daemon.port}`);
    await page.waitForFunction("globalThis.firstText", undefined, { timeout: 0 });
    visits.push(await page.evaluate<FirstText>("firstText"));
    await page.close();
  }
  await close();
  return visits.toSorted((one, other) => one.at - other.at)[0]!;
}

/** How long a first visit to the page takes, and what it loads. */
export async function pageLoad(): Promise<Row[]> {
  buildWeb({ dist });
  const { at, bytes, modules } = await visit(dist);
  const libraries = await withLibrariesPage(visit);
  return [
    { name: "before the first text: KB that the daemon has sent", figure: bytes / 1000, bound: 800 },
    { name: "before the first text: modules that have run", figure: modules, bound: 1500 },
    { name: "first text: time over that of a page with the libraries only", figure: at / libraries.at, bound: 3 },
  ];
}
