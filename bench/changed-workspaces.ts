import type { Page } from "playwright-core";
import { letPageRest, openDemoPage } from "./demo-page.ts";
import type { Row } from "./row.ts";

/** More than the page keeps beside the one on screen. */
const workspaces = 12;

/** Goes through all workspaces again and again, each as soon as it is drawn. */
function changeWorkspaces(page: Page, changes: number): Promise<void> {
  return page.evaluate(
    async ([count, every]) => {
      for (let index = 0; index < count!; index += 1) {
        const rows = document.querySelectorAll<HTMLElement>('[data-testid^="sidebar-workspace-row"]');
        rows[index % every!]!.click();
        for (let frame = 0; frame < 3; frame += 1) await new Promise((resolve) => requestAnimationFrame(resolve));
      }
    },
    [changes, workspaces],
  );
}

/** What a page holds after a day of going to and fro, with what is no longer in its document. */
export async function changedWorkspaces(): Promise<Row[]> {
  const { daemon, page, close } = await openDemoPage({ workspaces: 2 * workspaces });
  await page.goto(`http://127.0.0.1:${daemon.port}`);
  await page.locator('[data-testid^="sidebar-workspace-row"]').nth(workspaces).waitFor();
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Performance.enable");
  async function countNodes(): Promise<number> {
    await letPageRest(page, 2000);
    await devtools.send("HeapProfiler.collectGarbage");
    const { metrics } = await devtools.send("Performance.getMetrics");
    return metrics.find(({ name }) => name === "Nodes")!.value;
  }
  await changeWorkspaces(page, 4 * workspaces);
  const few = await countNodes();
  await changeWorkspaces(page, 80 * workspaces);
  const many = await countNodes();
  await close();
  return [{ name: "elements after 1,000 changes of workspace: over after 50", figure: many / few, bound: 1.1 }];
}
