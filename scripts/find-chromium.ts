import { spawnSync } from "node:child_process";
import { existsSync } from "node:fs";
import { delimiter, join } from "node:path";
import { chromium } from "playwright-core";

function onPath(...names: string[]): string | undefined {
  const folders = (process.env["PATH"] ?? "").split(delimiter);
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find((file) => existsSync(file));
}

function run(command: string, ...args: string[]): void {
  spawnSync(command, args, { stdio: "inherit" });
}

const aptPause = 2000;
/** Ten minutes. */
const mostAptTries = 300;

/** Waits while another program is installing packages: apt-get itself gives up at once then. */
function runAptGet(...args: string[]): void {
  const env = { ...process.env, LC_ALL: "C" }; // So that its words are known.
  for (let tries = 1; ; tries += 1) {
    const { stderr } = spawnSync("apt-get", args, { stdio: ["inherit", "inherit", "pipe"], encoding: "utf8", env });
    if (!stderr.includes("Could not get lock") || tries === mostAptTries) {
      process.stderr.write(stderr);
      return;
    }
    if (tries === 1) console.log("Another program is installing packages: waiting until it is done.");
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, aptPause);
  }
}

/**
 * The Chromium to test with: the one that CHROMIUM names, one that is installed, or else one that this installs. Where
 * none can be had, it says so and ends the command.
 */
export function findChromium(): string {
  const installed = () => onPath("chromium", "chromium-browser", "google-chrome");
  const found = process.env["CHROMIUM"] ?? installed();
  if (found) return found;
  if (process.getuid?.() === 0 && onPath("apt-get")) {
    runAptGet("update");
    runAptGet("install", "--yes", "--no-install-recommends", "chromium");
    const packaged = installed();
    if (packaged) return packaged;
  }
  if (!existsSync(chromium.executablePath())) run("playwright-core", "install", "chromium");
  if (existsSync(chromium.executablePath())) return chromium.executablePath();
  console.error("This needs Chromium: install it, or let CHROMIUM name its program.");
  process.exit(1);
}

/** For pages that need no window: the headless browser starts them with half the work. */
export function findHeadlessChromium(): string {
  return process.env["CHROMIUM"] ?? onPath("chromium-headless-shell") ?? findChromium();
}

/** What Playwright itself switches off: of two such lists, Chromium reads the last one only. */
const offForPlaywright = [
  "AimEnabled",
  "AvoidCorsURLLoaderRestartOnRedirect",
  "AvoidUnnecessaryBeforeUnloadCheckSync",
  "DestroyProfileOnBrowserClose",
  "HttpsFirstBalancedModeAutoEnable",
  "HttpsUpgrades",
  "LensOverlay",
  "MediaRouter",
  "NetworkTimeServiceQuerying",
  "OptimizationHints",
  "PaintHolding",
  "PreconnectToSearch",
  "SuppressFullscreenFromUnfocusedView",
  "ThirdPartyStoragePartitioning",
];
/** The suggestions of an address bar that nobody sees: they are pages of their own, as heavy as half the app. */
const addressBar = ["WebUIOmniboxAimPopup", "WebUIOmniboxPopup"];

/** Keeps Chromium from asking the network for anything but the page, and from work that has nothing to do with it. */
export const quietChromium = [
  "--disable-quic",
  "--no-first-run",
  "--disable-background-networking",
  "--disable-component-update",
  "--disable-sync",
  `--disable-features=${[...offForPlaywright, ...addressBar].join()}`,
];
