/*
 * Compares typing in a file of nearly 1 MiB in the app with typing the same text into a bare
 * CodeMirror on the same page. It also counts the write requests that reach the daemon after a
 * quick burst of keys. The burst comes first, since the later rounds type into the same file.
 */
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import type { CDPSession, Page } from "playwright-core";
import { build, type Rollup } from "vite";
import { letPageRest, openDemoPage } from "./demo-page.ts";
import type { Row } from "./row.ts";

const KEYS_A_ROUND = 20;
const ROUNDS = 8;
/** As large as a file may be to be edited. */
const SIZE = 1024 * 1024;

async function bundleBareEditor(): Promise<string> {
  const input = join(import.meta.dirname, "bare-code-mirror.ts");
  // Nothing is written to disk: the code is taken from the result, as one iife that a script tag
  // can run.
  const options = { rollupOptions: { input, output: { format: "iife" as const } }, write: false, modulePreload: false };
  const result = (await build({ configFile: false, logLevel: "error", build: options })) as Rollup.RollupOutput;
  return result.output[0].code;
}

/** How long the page works for a number of keys, in seconds. */
async function timeToType(page: Page, chromium: CDPSession, editor: string): Promise<number> {
  // TaskDuration is a running total in seconds, so only the difference between two readings tells
  // what the keys have cost.
  const readWork = async () => {
    const { metrics } = await chromium.send("Performance.getMetrics");
    return metrics.find(({ name }) => name === "TaskDuration")!.value;
  };
  await page.locator(editor).focus();
  await letPageRest(page, 200);
  const before = await readWork();
  await page.keyboard.type("x".repeat(KEYS_A_ROUND), { delay: 30 });
  return (await readWork()) - before;
}

/** What it costs to edit a large file. */
export async function fileEditor(): Promise<Row[]> {
  const { daemon, page, close } = await openDemoPage();
  const { entries } = daemon.host.world.workspaces.directory;
  const { workspaceDirectory } = entries.find(({ name }) => name === "main")!;
  const line = "export const answer = 42; // of many\n";
  // A line has 37 characters, so 28,339 of them fit into 1 MiB. A hundred fewer leave 3733 bytes
  // free, enough for the 210 keys typed later.
  const text = line.repeat(Math.floor(SIZE / line.length) - 100);
  await writeFile(join(workspaceDirectory, "large.ts"), text);
  let writes = 0;
  daemon.host.faults.beforeRequest = ({ type }) => void (writes += type === "fs.file.write.request" ? 1 : 0);

  await page.goto(`http://127.0.0.1:${daemon.port}`);
  await page.getByRole("button", { name: /(^|, )main(,|$)/ }).click();
  await page.getByRole("textbox", { name: "Message agent..." }).waitFor();
  await page.keyboard.press("Control+E");
  await page.getByRole("tab", { name: "Files" }).click();
  await page.getByRole("treeitem", { name: "large.ts" }).click();
  const editor = "[data-testid=workspace-file-pane] .cm-content";
  await page.locator(editor).click();
  await wait(2000);
  // Whatever was written while the file was opened does not count towards the burst.
  writes = 0;
  await page.keyboard.type("x".repeat(50));
  // Writes that are put off need time to arrive before they are counted.
  await wait(3000);
  const writesOfABurst = writes;

  await page.addScriptTag({ content: await bundleBareEditor() });
  // The void keeps the editor from becoming the result, which would have to be sent back out of
  // the page.
  await page.evaluate(`void openBareEditor(${JSON.stringify(text)})`);
  const chromium = await page.context().newCDPSession(page);
  await chromium.send("Performance.enable");
  let [app, bare] = [0, 0];
  // By turns, so that both meet the same busy machine.
  for (let round = 0; round < ROUNDS; round += 1) {
    app += await timeToType(page, chromium, editor);
    bare += await timeToType(page, chromium, "#bare .cm-content");
  }
  await close();
  return [
    {
      name: "a key in a file of 1 MiB: time over that in a bare CodeMirror",
      figure: app / bare,
      bound: 1.5,
    },
    { name: "50 quick keys in a file: writes", figure: writesOfABurst, bound: 1 },
  ];
}
