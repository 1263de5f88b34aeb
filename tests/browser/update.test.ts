import { execFileSync, spawn } from "node:child_process";
import { createHash } from "node:crypto";
import { cpSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { once } from "node:events";
import { inject, onTestFinished } from "vitest";
import { linkFolder } from "../../scripts/link-folder.ts";
import { findFreePort } from "../find-free-port.ts";
import { appTest, patienceMs } from "./page-test.ts";

const root = join(import.meta.dirname, "../..");
const git = (cwd: string, ...args: string[]) =>
  execFileSync("git", ["-c", "user.name=A", "-c", "user.email=a@example.org", ...args], { cwd, encoding: "utf8" });

/** Where the libraries can be linked rather than copied. */
function makePlace(): string {
  mkdirSync(join(root, "dist"), { recursive: true });
  const place = mkdtempSync(join(root, "dist/update-"));
  onTestFinished(() => rmSync(place, { recursive: true, maxRetries: 10 }), patienceMs);
  return place;
}

/** A repository with what stands in this checkout now. */
function makeUpstream(place: string): string {
  const upstream = join(place, "upstream");
  const files = git(root, "ls-files", "--cached", "--others", "--exclude-standard", "-z").split("\0").filter(Boolean);
  const deleted = new Set(git(root, "ls-files", "--deleted", "-z").split("\0"));
  for (const file of files) if (!deleted.has(file)) cpSync(join(root, file), join(upstream, file));
  git(upstream, "init", "--quiet", "--initial-branch", "main");
  publish(upstream, "One version");
  return upstream;
}

/** As a machine has it on which Ruvak runs already. */
function cloneInstalled(place: string, upstream: string): string {
  const clone = join(place, "clone");
  git(place, "clone", "--quiet", upstream, clone);
  linkFolder(join(root, "node_modules"), join(clone, "node_modules"));
  cpSync(inject("pages").app, join(clone, "dist/web"), { recursive: true });
  return clone;
}

function publish(upstream: string, message: string): void {
  git(upstream, "add", ".");
  git(upstream, "commit", "--quiet", "--message", message);
}

/** The daemon can't do without the new library, and the code of a page has another name. */
function publishNewer(upstream: string): void {
  const library = join(upstream, "vendor/package");
  const archive = "vendor/greeting-1.0.0.tgz";
  mkdirSync(library, { recursive: true });
  writeFileSync(join(library, "package.json"), '{ "name": "greeting", "version": "1.0.0", "main": "index.js" }');
  writeFileSync(join(library, "index.js"), 'console.log("Greetings from the new library");');
  execFileSync("tar", ["--create", "--gzip", "--file", "greeting-1.0.0.tgz", "package"], { cwd: dirname(library) });
  const hash = createHash("sha512").update(readFileSync(join(upstream, archive)));
  const greeting = { version: "1.0.0", resolved: `file:${archive}`, integrity: `sha512-${hash.digest("base64")}` };

  const change = (file: string, edit: (text: string) => string) =>
    writeFileSync(join(upstream, file), edit(readFileSync(join(upstream, file), "utf8")));
  const named = `"dependencies": { "greeting": "file:${archive}",`;
  change("package.json", (text) => text.replace('"dependencies": {', named));
  change("package-lock.json", (text) =>
    text
      .replace('"dependencies": {', named)
      .replace('"node_modules/', `"node_modules/greeting": ${JSON.stringify(greeting)}, "node_modules/`),
  );
  change("daemon/daemon.ts", (text) => `import "greeting";\n${text}`);
  change("src/screens/settings/editor/editor-section.tsx", (text) => `${text}\nconsole.debug("Newer");\n`);
  publish(upstream, "The next version");
}

/** It starts where it is tried, and not in the place of the one that runs. */
function publishUnfit(upstream: string): void {
  const worker = join(upstream, "daemon/worker.ts");
  writeFileSync(worker, `throw new Error("This host's data is too old.");\n${readFileSync(worker, "utf8")}`);
  publish(upstream, "The unfit version");
}

appTest(
  "after a pull a press restarts the host with a new library, pages that are open go on, and what can't run goes back",
  { timeout: 900_000 },
  async ({ browser, expect }) => {
    const place = makePlace();
    const upstream = makeUpstream(place);
    const clone = cloneInstalled(place, upstream);
    const port = await findFreePort();
    const { RUVAK_DIST: _dist, ...env } = process.env;
    const host = spawn("node", ["scripts/launch.mjs", "node", "scripts/start.ts"], {
      cwd: clone,
      env: { ...env, RUVAK_PORT: String(port), RUVAK_HOME: join(place, "home"), RUVAK_SPEED: "Infinity" },
      stdio: ["ignore", "pipe", "pipe"],
    });
    onTestFinished(async () => {
      host.kill();
      if (host.exitCode === null) await once(host, "exit");
    });
    let log = "";
    for (const output of [host.stdout, host.stderr])
      output.setEncoding("utf8").on("data", (text: string) => (log += text));
    const countStarts = () => log.split("Ruvak is ready").length - 1;
    await expect.poll(countStarts, { timeout: patienceMs }).toBe(1);
    expect(log).not.toContain("Building"); // Else what follows would not be about an update.

    const page = await (await browser.newContext()).newPage();
    page.on("dialog", (dialog) => void dialog.accept());
    await page.goto(`http://127.0.0.1:${port}`);
    const [, serverId] = /\/h\/([^/]+)/.exec(page.url())!;
    const openHost = () => page.goto(`http://127.0.0.1:${port}/settings/hosts/${serverId}/host`);
    const pullAndRestart = () => {
      git(clone, "pull", "--quiet");
      return page.getByRole("button", { name: "Restart", exact: true }).click();
    };
    await openHost();
    publishNewer(upstream);
    await pullAndRestart();
    const isOver = () => countStarts() === 2 || log.includes("goes on as it is");
    await expect.poll(isOver, { timeout: 600_000 }).toBe(true);
    expect(log).toContain("Greetings from the new library");

    const pieces: number[] = [];
    page.on("response", (answer) => {
      if (answer.url().includes("/_expo/")) pieces.push(answer.status());
    });
    await page.getByRole("button", { name: "Editor", exact: true }).click();
    await page.getByText("Vim keys").waitFor();
    expect(new Set(pieces)).toEqual(new Set([200]));

    await openHost();
    publishUnfit(upstream);
    await pullAndRestart();
    await expect.poll(countStarts, { timeout: patienceMs }).toBe(3);
    expect(log).toContain("This host's data is too old.");
    expect(git(clone, "log", "--max-count=1", "--format=%s")).toBe("The next version\n");
  },
);
