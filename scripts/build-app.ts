import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { globSync, readFileSync, rmSync } from "node:fs";
import { join } from "node:path";
import { earlierBuild, isMadeFrom, markBuild, replaceBuild } from "./builds.ts";
import { compressPages } from "./compress-pages.ts";
import { shortenNames } from "./shorten-names.ts";

const root = join(import.meta.dirname, "..");
const sources = [
  "src/**/*.*",
  "public/**/*.*",
  "scripts/*.*",
  "app.*",
  "*.config.cjs",
  "tsconfig.json",
  "package-lock.json",
];

export interface WebBuild {
  /** Where the pages are written. */
  dist: string;
  /** The folder of its pages: the app's when left out. */
  routes?: "src/gallery" | "src/routes";
}

export function buildWeb({ dist, routes = "src/routes" }: WebBuild): void {
  exportApp({ dist, routes, platforms: ["web"] });
}

/** The app as it is packed into an iPhone's and an Android phone's. */
export function buildPhone({ dist }: { dist: string }): void {
  run("vite", ["build", "--config", "scripts/terminal-page.config.ts"]);
  exportApp({ dist, routes: "src/routes", platforms: ["ios", "android"] });
}

/** Unless nothing that the app is made of has changed. */
function exportApp({ dist, routes, platforms }: { dist: string; routes: string; platforms: string[] }): void {
  const hash = createHash("sha256").update(`${routes} ${process.env["RUVAK_PROFILE"]}`);
  for (const file of globSync([...sources, `${routes}/*.*`], {
    cwd: root,
    exclude: ["**/*.test.*", "**/terminal.page.js"],
  }).toSorted())
    hash.update(file).update(readFileSync(join(root, file)));
  const madeFrom = hash.digest("hex");
  if (isMadeFrom(dist, madeFrom)) return;
  // Back to an earlier version, and perhaps because the newer one did not start.
  if (isMadeFrom(earlierBuild(dist), madeFrom)) return replaceBuild(dist, earlierBuild(dist));
  console.log("Building the app, which takes a minute or two.");
  const fresh = `${dist}.new`;
  rmSync(fresh, { recursive: true, force: true });
  const targets = platforms.flatMap((platform) => ["--platform", platform]);
  run("expo", ["export", ...targets, "--output-dir", fresh], { ROUTES: routes });
  if (platforms.includes("web")) {
    shortenNames(fresh);
    compressPages(fresh);
  }
  markBuild(fresh, madeFrom);
  replaceBuild(dist, fresh);
}

function run(command: string, args: string[], settings: Record<string, string> = {}): void {
  const { status, stdout, stderr } = spawnSync(command, args, {
    cwd: root,
    env: { ...process.env, ...settings },
    encoding: "utf8",
    maxBuffer: Infinity,
    shell: process.platform === "win32",
  });
  if (status === 0) return;
  // Printed only now: it names hundreds of files.
  console.error(`${stdout}${stderr}`);
  throw new Error("The app could not be built.");
}
