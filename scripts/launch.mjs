// Runs a command under the project's own Node. It works on a fresh clone and needs nothing installed.
import { spawn } from "node:child_process";
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { delimiter, join } from "node:path";
import { fileURLToPath } from "node:url";

function stop(sentence) {
  console.error(sentence);
  process.exit(1);
}

const oldestNode = 20;
if (parseInt(process.versions.node) < oldestNode)
  stop(`Ruvak needs Node.js ${oldestNode} or newer; this is ${process.versions.node}.`);

const [command, ...rest] = process.argv.slice(2);
const root = fileURLToPath(new URL("..", import.meta.url));
const shell = process.platform === "win32";

const readPackages = (file) => JSON.parse(readFileSync(file, "utf8")).packages;

/** Whether a folder has all that the lock file names. What is optional may be made for other systems. */
function isInstalled(folder) {
  if (existsSync(markOf(folder))) return false;
  try {
    const installed = readPackages(join(folder, ".package-lock.json"));
    return Object.entries(readPackages(join(root, "package-lock.json"))).every(
      ([path, { version, optional }]) => !path || optional || installed[path]?.version === version,
    );
  } catch {
    return false;
  }
}

const libraries = join(root, "node_modules");
const programs = join(libraries, ".bin");
const otherPaths = (process.env.PATH ?? "").split(delimiter).filter((path) => path !== programs);
/** Is there while npm changes them. If that has been cut off, some may be there in part. */
const markOf = (folder) => join(folder, ".being-installed");
const mark = markOf(libraries);
/**
 * A daemon puts the libraries of its next version here, and those that they replace come here, too. So either version finds
 * its own, wherever the change was cut off, and also without a network.
 */
const aside = join(root, "dist/libraries");

function takeFromAside() {
  try {
    const folders = readdirSync(aside).map((name) => join(aside, name));
    const fitting = folders.find(isInstalled);
    if (!fitting) return false;
    if (existsSync(libraries)) renameSync(libraries, join(aside, `${Date.now()}`));
    renameSync(fitting, libraries);
    return true;
  } catch {
    return false; // There are none, or this system moves no folder that is in use.
  }
}

/** Has a file for each process that changes the libraries, or wants to. Its number is the name. */
const turns = join(root, "dist/installing");
const turnOf = (id) => join(turns, `${id}`);

function isAnotherAtWork() {
  return readdirSync(turns).some((id) => {
    try {
      return Number(id) !== process.pid && process.kill(Number(id), 0);
    } catch {
      rmSync(turnOf(id), { force: true }); // It has been cut off.
      return false;
    }
  });
}

/** Says whether the command can go on. */
async function install() {
  console.log("Installing the libraries, which takes a minute or two.");
  const isWhole = existsSync(programs) && !existsSync(mark);
  if (isWhole) writeFileSync(mark, "");
  // A daemon may be at work with those that are there. "npm ci" would take them away before it has any others, while this
  // replaces what differs, and puts it back when it fails.
  const order = isWhole ? ["install", "--no-save", "--no-audit", "--no-fund"] : ["ci"];
  // npm must not run by a Node that it is about to replace.
  const env = { ...process.env, PATH: otherPaths.join(delimiter) };
  const npm = spawn("npm", order, { cwd: root, stdio: "inherit", shell, env });
  const turn = turnOf(npm.pid); // It goes on where this process is killed.
  writeFileSync(turn, "");
  const status = await new Promise((resolve) =>
    npm.on("error", ({ message }) => console.error(message)).on("close", resolve),
  );
  rmSync(turn, { force: true });
  if (isWhole) rmSync(mark, { force: true });
  if (status === 0) return true;
  console.error("The libraries could not be installed.");
  // A host rather starts with those that it has, and goes back to their version if that doesn't work.
  return isWhole && rest[0] === "scripts/start.ts";
}

// Several commands may begin at once. Each says so before it looks for others, so no two of them go on together. The number
// of one that was cut off can be another program's by now: that is why waiting has an end.
const patience = performance.now() + 600_000;
while (!isInstalled(libraries)) {
  mkdirSync(turns, { recursive: true });
  writeFileSync(turnOf(process.pid), "");
  const isOwnTurn = !isAnotherAtWork() || performance.now() > patience;
  const canGoOn = !isOwnTurn || isInstalled(libraries) || takeFromAside() || (await install());
  rmSync(turnOf(process.pid), { force: true });
  if (!canGoOn) process.exit(1);
  if (isOwnTurn) break;
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 500 + 500 * Math.random());
}

process.env.PATH = [programs, ...otherPaths].join(delimiter);
// Node keeps here what it has made of the sources: from the second start on, a process is there in half the time.
process.env.NODE_COMPILE_CACHE ??= join(libraries, ".cache", "node");
const child = spawn(command, rest, { stdio: "inherit", shell });
child.on("error", (error) => stop(`${command} could not be started: ${error.message}`));
child.on("exit", (status) => process.exit(status ?? 1));
process.on("SIGINT", () => {}); // the terminal sends it to the child as well
process.on("SIGTERM", () => child.kill());
// Ending npm only ends the shell between npm and this program.
const { ppid } = process;
setInterval(() => process.ppid === ppid || child.kill(), 300).unref();
