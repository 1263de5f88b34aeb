import { mkdir, mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium } from "playwright-core";
import { startDaemon } from "../daemon/daemon.ts";
import { dist } from "../daemon/settings.ts";
import { buildWeb } from "./build-app.ts";
import { findChromium, quietChromium } from "./find-chromium.ts";

/** The README's picture: an agent that has done its work and asks before it commits. */
const picture = join(import.meta.dirname, "../docs/agent-at-work.png");

buildWeb({ dist });
await mkdir(join(picture, ".."), { recursive: true });
const home = await mkdtemp(join(tmpdir(), "ruvak-"));
const daemon = await startDaemon({ port: 0, dist, home, speed: Infinity, demo: true });
const browser = await chromium.launch({ executablePath: findChromium(), args: quietChromium });
const page = await browser.newPage({
  viewport: { width: 1280, height: 1030 },
  colorScheme: "dark",
  deviceScaleFactor: 2,
});
await page.goto(`http://127.0.0.1:${daemon.port}`);
await page
  .getByTestId(/^sidebar-workspace-row-/)
  .and(page.getByLabel(/\bmain\b/))
  .first()
  .click();
await page.getByText("Commit the change?").waitFor();
await page.getByText("Edit", { exact: true }).last().click();
await page.waitForTimeout(1000); // until the row has opened
await page.getByRole("button", { name: "Scroll to bottom" }).click();
await page.waitForTimeout(1000); // until it stands still
await page.screenshot({ path: picture });
await browser.close();
await daemon.close();
await rm(home, { recursive: true });
console.log(picture);
