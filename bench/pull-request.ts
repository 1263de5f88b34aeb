/*
 * Compares opening a pull request of 500 comments with opening one of 50, and counts which
 * comments are drawn again when the pointer rests on one. The shorter timeline is cut from the
 * longer, so the comments are alike and only their number differs. The forge's file is rewritten
 * before the page first loads. Switching the branch in the demo folder then chooses which pull
 * request is shown.
 */
import { execFileSync } from "node:child_process";
import { readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { findDemoFolder } from "../daemon/demo/make-demo.ts";
import { countDraws, prepareToCountDraws } from "./count-draws.ts";
import { letPageRest, openDemoPage } from "./demo-page.ts";
import type { Row } from "./row.ts";

const ROUNDS = 5;
const card = "[data-testid=pr-pane-activity-row]";

/** From the press on its tab to the painted frame with the first comment. */
function open(page: Page): Promise<number> {
  // The clock runs inside the page, so the way between this process and the browser is not
  // counted.
  return page.evaluate(async (selector) => {
    // The tab of the pull request is the one whose text is nothing but its number.
    const tab = [...document.querySelectorAll<HTMLElement>("[role=tab]")].find((each) =>
      /^\d+$/.test(each.textContent.trim()),
    )!;
    const start = performance.now();
    tab.click();
    while (!document.querySelector(selector)) await new Promise(requestAnimationFrame);
    // A frame's callback runs before that frame is painted. The timeout set within it comes after,
    // so the painting is counted too.
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    return performance.now() - start;
  }, card);
}

/** A pull request with 500 comments beside one with 50. */
export async function pullRequest(): Promise<Row[]> {
  const { daemon, page, close } = await openDemoPage();
  const { world } = daemon.host;
  const file = join(world.home, "forge.json");
  const forge = JSON.parse(await readFile(file, "utf8"));
  const findNumber = (branch: string) =>
    forge.items.find(({ headRefName }: { headRefName?: string }) => headRefName === branch).number;
  const { items } = forge.timelines[findNumber("forge/discussed")];
  forge.timelines[findNumber("forge/ready")] = { items: items.slice(0, 50) };
  await writeFile(file, JSON.stringify(forge));

  await prepareToCountDraws(page);
  await page.setViewportSize({ width: 1400, height: 900 });
  await page.goto(`http://127.0.0.1:${daemon.port}`);
  await page.getByRole("button", { name: /\bmain\b/ }).click();
  await page.getByTestId("workspace-explorer-toggle").click();
  const measure = async (branch: string) => {
    execFileSync("git", ["switch", "--quiet", branch], { cwd: findDemoFolder(world) });
    let least = Infinity;
    for (let round = 0; round < ROUNDS; round += 1) {
      // Going to Files and loading anew gives each round comments to open. If they already stood
      // there, the wait for the first one would end at once.
      await page.getByRole("tab", { name: /^Files/ }).click();
      await page.reload();
      await page.getByRole("tab", { name: new RegExp(`^${findNumber(branch)}`) }).waitFor();
      await letPageRest(page, 1000);
      // Whatever else the machine does only adds time, so the least of the rounds is the nearest
      // to the true cost.
      least = Math.min(least, await open(page));
    }
    return least;
  };
  const few = await measure("forge/ready");
  // Measured last, so the page still shows the 500 comments when draws are counted below.
  const many = await measure("forge/discussed");
  // Matches whatever directly holds a comment and follows a sibling that does so too: all but the
  // first.
  const allButFirst = `:has(> ${card}) ~ :has(> ${card})`;
  const others = await countDraws(page, allButFirst, () => page.locator(card).first().hover());
  // The second comment is among those watched, so resting on it must count draws. If it does not,
  // the 0 for the others is worth nothing.
  const own = await countDraws(page, allButFirst, () => page.locator(card).nth(1).hover());
  await close();
  if (own === 0) throw new Error("A menu has shown, and no draw of it was counted.");
  return [
    { name: "opening a pull request with 500 comments over one with 50", figure: many / few, bound: 2 },
    { name: "the pointer on a comment: draws of others", figure: others, bound: 0 },
  ];
}
