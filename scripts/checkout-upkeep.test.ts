import { execFile, execFileSync, spawnSync } from "node:child_process";
import {
  appendFileSync,
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, dirname, join } from "node:path";
import { promisify } from "node:util";
import { afterEach, beforeEach, expect, test, vi } from "vitest";

const root = join(import.meta.dirname, "..");
const ownFiles = [
  "daemon/settings.ts",
  "scripts/builds.ts",
  "scripts/checkout-upkeep.ts",
  "scripts/launch.mjs",
  "scripts/link-folder.ts",
  "scripts/own-port.mjs",
  "src/base/error-message.ts",
];

let place: string;
let upstream: string;
let host: string;

const git = (cwd: string, ...args: string[]) =>
  execFileSync("git", ["-c", "user.name=A", "-c", "user.email=a@example.org", ...args], { cwd, stdio: "ignore" });

function write(path: string, text: string): void {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, text, { mode: 0o755 });
}

/** A version that needs the library of the same number. */
function publish(version: string): void {
  const packages = { "": { version }, "node_modules/library": { version } };
  write(join(upstream, "package.json"), JSON.stringify({ version, type: "module" }));
  write(join(upstream, "package-lock.json"), JSON.stringify({ packages }));
  git(upstream, "add", ".");
  git(upstream, "commit", "--quiet", "--message", version);
}

beforeEach(() => {
  place = mkdtempSync(join(tmpdir(), "ruvak-"));
  [upstream, host] = [join(place, "upstream"), join(place, "host")];
  for (const file of ownFiles) cpSync(join(root, file), join(upstream, file));
  const prepare = 'import { execFileSync } from "node:child_process"; execFileSync("copy-host", ["prepared"]);';
  write(join(upstream, "scripts/prepare.ts"), prepare);
  write(join(upstream, "scripts/start.ts"), "");
  git(place, "init", "--quiet", upstream);
  publish("1");
  git(place, "clone", "--quiet", upstream, host);
  write(join(host, ".git/hooks/post-merge"), "#!/bin/sh\ncopy-host merged");
  cpSync(join(host, "package-lock.json"), join(host, "node_modules/.package-lock.json"));
  mkdirSync(join(host, "node_modules/.bin"));

  // What a power cut would leave at this moment.
  write(join(place, "programs/copy-host"), `#!/bin/sh\n[ -e ${place}/$1 ] || cp -R ${host} ${place}/$1`);
  const install = "rm -f node_modules/.being-installed; cp package-lock.json node_modules/.package-lock.json";
  const npm = `echo $1 >> ${place}/installs; copy-host installing; [ -e ${place}/network ] && { ${install}; }`;
  write(join(place, "programs/npm"), `#!/bin/sh\n${npm}`);
  write(join(place, "network"), "");
  vi.stubEnv("PATH", [join(place, "programs"), process.env["PATH"]].join(delimiter));
  vi.spyOn(console, "error").mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  rmSync(place, { recursive: true });
});

/** As the daemon that runs from this folder has it. */
async function openUpkeep(folder: string) {
  const { CheckoutUpkeep }: typeof import("./checkout-upkeep.ts") = await import(
    join(folder, "scripts/checkout-upkeep.ts")
  );
  return new CheckoutUpkeep();
}

/** Of the checkout and of its library. */
function findVersions(folder: string): unknown[] {
  const read = (file: string) => JSON.parse(readFileSync(join(folder, file), "utf8"));
  const { packages } = read("node_modules/.package-lock.json");
  return [read("package.json").version, packages["node_modules/library"].version];
}

test("wherever an update is cut off, a version starts without a network, and a new one can still be undone", async () => {
  publish("2");
  const upkeep = await openUpkeep(host);
  expect(await upkeep.update(() => {})).toBe("2");
  expect(findVersions(host)).toEqual(["2", "2"]);

  rmSync(join(place, "network"));
  for (const [moment, version] of Object.entries({ installing: "1", merged: "2", prepared: "2" })) {
    const rest = join(place, moment);
    const { status } = spawnSync("node", ["scripts/launch.mjs", "node", "--eval", "0"], { cwd: rest });
    expect([moment, status, ...findVersions(rest)]).toEqual([moment, 0, version, version]);
    const next = await openUpkeep(rest);
    expect(next.begin()).toBe(version === "2");
    await next.goBack("It did not start");
    expect(findVersions(rest)).toEqual(["1", "1"]);
  }
});

test("where new libraries can't be had, a host starts with those that it has, and no other command does", () => {
  publish("2");
  git(host, "pull", "--quiet");
  rmSync(join(place, "network"));
  const launch = (script: string) => spawnSync("node", ["scripts/launch.mjs", "node", script], { cwd: host }).status;
  expect([launch("scripts/start.ts"), launch("scripts/prepare.ts")]).toEqual([0, 1]);
});

test("commands that begin at once install the libraries together, and anew where that was cut off before", async () => {
  write(join(host, "node_modules/.being-installed"), "");
  const launch = () => promisify(execFile)("node", ["scripts/launch.mjs", "node", "--eval", "0"], { cwd: host });
  await Promise.all([launch(), launch(), launch()]);
  expect(readFileSync(join(place, "installs"), "utf8")).toBe("ci\n");
});

test.each([
  ["a changed file", () => appendFileSync(join(host, "package.json"), "\n")],
  ["a commit", () => git(host, "commit", "--quiet", "--allow-empty", "--message", "Own")],
  ["a commit without a branch", () => git(host, "checkout", "--quiet", "--detach")],
])("a pulled version that does not start stays where the person has %s there", async (_, change) => {
  const upkeep = await openUpkeep(host);
  await upkeep.keep();
  publish("2");
  git(host, "pull", "--quiet");
  change();
  await upkeep.prepare(false);
  expect(upkeep.begin()).toBe(false);
  expect(await upkeep.goBack("It did not start")).toBe(false);
  expect(findVersions(host)[0]).toBe("2");
});

test("a pulled version that does not start makes room for the one before, and an update for the remedy", async () => {
  const upkeep = await openUpkeep(host);
  publish("2");
  git(host, "pull", "--quiet");
  await upkeep.prepare(true);
  expect(upkeep.begin()).toBe(true);
  expect(await upkeep.goBack("It did not start")).toBe(true);
  expect(findVersions(host)).toEqual(["1", "1"]);

  const update = () => upkeep.update(() => {});
  await expect(update()).rejects.toThrow("Version 2 can't run on this host, and 1 goes on. It did not start");
  publish("3");
  rmSync(join(place, "network"));
  await expect(update()).rejects.toThrow("The libraries could not be installed. The host's log says why.");
  expect(findVersions(host)).toEqual(["1", "1"]);
  write(join(place, "network"), "");
  expect(await update()).toBe("3");
  // What has failed is no longer there.
  expect(await upkeep.goBack("It did not start")).toBe(false);
});

test.each(["installing", "prepared"])("what somebody commits while a failing update is %s stays", async (moment) => {
  const upkeep = await openUpkeep(host);
  publish("2");
  const commit = "-c user.name=A -c user.email=a@example.org commit --quiet --allow-empty --message Own";
  write(
    join(place, "programs/copy-host"),
    `#!/bin/sh\n[ $1 = ${moment} ] && rm $0 && git -C ${host} ${commit}; exit 1`,
  );
  await expect(upkeep.update(() => {})).rejects.toThrow("1 goes on");
  expect(execFileSync("git", ["log", "-1", "--format=%s"], { cwd: host, encoding: "utf8" })).toBe("Own\n");
});

test("where an update fails after a pull, the version at work keeps its own libraries and pages", async () => {
  vi.stubEnv("RUVAK_DIST", undefined);
  const upkeep = await openUpkeep(host);
  const page = join(host, "dist/web/index.html");
  write(page, "");
  publish("2");
  git(host, "pull", "--quiet");
  publish("3");
  const build = `cd ${host}/dist && mv web web.before && mkdir web`;
  write(join(place, "programs/copy-host"), `#!/bin/sh\n[ $1 = prepared ] && ${build}; exit 1`);
  await expect(upkeep.update(() => {})).rejects.toThrow("1 goes on");
  expect([...findVersions(host), existsSync(page)]).toEqual(["2", "1", true]);
});

test("a version that was pulled just before its start gets its libraries before it is given up", async () => {
  const upkeep = await openUpkeep(host);
  await upkeep.keep();
  publish("2");
  git(host, "pull", "--quiet");
  expect(upkeep.begin()).toBe(true);
  expect(await upkeep.goBack("It did not start")).toBe(false);
  await upkeep.prepare(false);
  expect(findVersions(host)).toEqual(["2", "2"]);
  expect(await upkeep.goBack("It did not start")).toBe(true);
});

test("new versions that do not follow from the host's own are left to its person, and say so before they are installed", async () => {
  const upkeep = await openUpkeep(host);
  git(upstream, "commit", "--quiet", "--amend", "--message", "Another past");
  publish("2");
  await expect(upkeep.update(() => {})).rejects.toThrow("Version 2 does not build on what git has on this host");
  expect(existsSync(join(place, "installs"))).toBe(false);
});

test("a host whose files were unpacked within another repository leaves that alone", async () => {
  rmSync(join(host, ".git"), { recursive: true });
  git(place, "init", "--quiet");
  const commit = () => git(place, "commit", "--quiet", "--all", "--message", "Theirs");
  git(place, "add", "host");
  commit();
  const upkeep = await openUpkeep(host);
  await upkeep.keep();
  appendFileSync(join(host, "package-lock.json"), "\n");
  commit();
  expect(await upkeep.prepare(true)).toBe("1");
  expect(existsSync(join(place, ".git/refs/worktree"))).toBe(false);
});
