import type { getHostRuntimeStore } from "../src/host-runtime/store/get-host-runtime-store.ts";
import { countDraws, prepareToCountDraws } from "./count-draws.ts";
import { openDemoPage } from "./demo-page.ts";
import { followModules } from "./follow-modules.ts";
import type { Row } from "./row.ts";

interface App {
  getHostRuntimeStore: typeof getHostRuntimeStore;
}

/** Runs in the page. */
function findHosts(): void {
  Object.assign(globalThis, {
    onModule({ getHostRuntimeStore: getStore }: Partial<App>) {
      if (getStore) Object.assign(globalThis, { getHostRuntimeStore: getStore });
    },
  });
}

/** Has a host tell its lists so often that nothing has changed in them, and counts the reports of it. Runs in the page. */
async function refreshHost(times: number): Promise<number> {
  const store = (globalThis as unknown as App).getHostRuntimeStore();
  let reports = 0;
  const stop = store.subscribeAll(() => {
    reports += 1;
  });
  const { serverId } = store.getHosts()[0]!;
  for (let count = 0; count < times; count += 1) await store.refreshDirectories(serverId);
  stop();
  return reports;
}

/** What it costs the lists of all hosts that one of them reports all the time. */
export async function hostReports(): Promise<Row[]> {
  const { daemon, page, close } = await openDemoPage();
  await prepareToCountDraws(page);
  await page.addInitScript(findHosts);
  await page.addInitScript(followModules);
  let draws = 0;
  for (const [path, list] of [
    ["schedules", ':has(> * > [data-testid^="schedule-row-"])'],
    ["sessions", '[data-testid="session-list"]'],
  ] as const) {
    await page.goto(`http://127.0.0.1:${daemon.port}/${path}`);
    await page.locator(list).first().waitFor();
    draws += await countDraws(page, list, async () => {
      const reports = await page.evaluate(refreshHost, 100);
      if (reports < 100) throw new Error(`There were only ${reports} reports.`);
    });
  }
  await close();
  return [{ name: "100 reports of a host without news: draws in schedules and history", figure: draws, bound: 0 }];
}
