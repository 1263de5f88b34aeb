/*
 * Builds the web app and runs plays one after another in a single browser, printing steps, daemon
 * log and faults for those that go wrong.
 */
import { chromium } from "playwright-core";
import { dist } from "../../daemon/settings.ts";
import { buildWeb } from "../../scripts/build-app.ts";
import { findChromium, quietChromium } from "../../scripts/find-chromium.ts";
import { LivePlay } from "./live-play.ts";

const firstSeed = Number(process.env["LIVE_SEED"] ?? Date.now() % 100_000);
const plays = Number(process.env["LIVE_PLAYS"] ?? 1);
const seconds = Number(process.env["LIVE_SECONDS"] ?? 30);

buildWeb({ dist });
const browser = await chromium.launch({ executablePath: findChromium(), args: quietChromium });
// First seed 7 with 3 plays gives 7, 8 and 9.
for (let seed = firstSeed; seed < firstSeed + plays; seed += 1) {
  const play = await LivePlay.prepare(seed, browser);
  // An error becomes a fault, so the play is still closed and the next one follows.
  const faults = await play.run(seconds * 1000).catch((error: Error) => [String(error.stack)]);
  await play.close();
  if (faults.length === 0) {
    console.log(`Seed ${seed}: all is well after ${play.steps.length} steps.`);
    continue;
  }
  console.error(`Seed ${seed}:\n${play.steps.join("\n")}\n${play.daemonLog}\n${faults.join("\n")}`);
  process.exitCode = 1;
}
await browser.close();
