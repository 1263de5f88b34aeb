import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium } from "playwright-core";
import { startDaemon } from "../daemon/daemon.ts";
import { dist } from "../daemon/settings.ts";
import { findChromium, quietChromium } from "../scripts/find-chromium.ts";
import type { Row } from "./row.ts";

/** What has to come over the line between a click on an agent and its conversation on screen. */
export async function openAgent(): Promise<Row[]> {
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  const daemon = await startDaemon({ port: 0, dist, home, speed: Infinity, demo: true });
  const browser = await chromium.launch({ executablePath: findChromium(), args: quietChromium });
  const page = await browser.newPage();
  let messages = 0;
  let files = 0;
  page.on("websocket", (socket) => socket.on("framesent", () => (messages += 1)));
  page.on("request", () => (files += 1));
  await page.goto(`http://127.0.0.1:${daemon.port}`);
  await page.getByRole("button", { name: /^main/ }).click();
  await page.getByText("Commit the change?").waitFor();
  await page.waitForLoadState("networkidle");

  messages = 0;
  files = 0;
  await page.getByRole("tab", { name: /^What does/ }).click();
  await page.getByTestId("user-message").filter({ hasText: "What does" }).waitFor();
  const figures = { messages, files };
  await browser.close();
  await daemon.close();
  await rm(home, { recursive: true });
  return [
    { name: "from a click on an agent to its conversation: messages to the host", figure: figures.messages, bound: 5 },
    { name: "from a click on an agent to its conversation: files to load", figure: figures.files, bound: 0 },
  ];
}
