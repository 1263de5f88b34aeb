/*
 * Turns what a person typed into a plugin's folder on this machine and a record of its origin.
 * `fetchSource` sorts the source into package, repository or folder and hands it to one function
 * for each. Packages and repositories are put below `home`, while a folder is used where it lies.
 * All three end by looking up the plugin's path inside what they found, so a path that isn't there
 * fails the whole order.
 */
import { execFile } from "node:child_process";
import { mkdir, readFile, writeFile } from "node:fs/promises";
import { isAbsolute, join } from "node:path";
import { promisify } from "node:util";
import { z } from "zod";
import type { PluginListItem } from "../../../src/protocol/plugin-records.ts";
import {
  isPortableRelativePluginPath,
  parsePluginSourceReference,
} from "../../../src/protocol/plugin-source-reference.ts";
import { findReason } from "../acp-agents/last-words.ts";
import { asRef, findHead, git } from "../checkouts/git.ts";
import { readCommandEnvironment } from "../command-environment.ts";
import { expandHome } from "../files/from-home.ts";
import { findInside } from "../files/inside.ts";
import { fetchClone, readAddress, withoutCredentials } from "../workspaces/clone-repository.ts";

const execute = promisify(execFile);

export interface PluginOrder {
  /** As a person typed it. */
  source: string;
  ref?: string | undefined;
  pluginPath?: string | undefined;
}

/** Where a plugin lies now, and what the app shows of where it came from. */
export interface FetchedPlugin {
  folder: string;
  origin: Pick<PluginListItem, "source" | "npm" | "installation" | "remote" | "ref" | "commit">;
}

/**
 * Finds the plugin that the order names. What has to be fetched goes into `home`, a folder that is yet to be made and
 * belongs to this plugin alone.
 */
export async function fetchSource(order: PluginOrder, home: string): Promise<FetchedPlugin> {
  const reference = parsePluginSourceReference(order.source.trim());
  // A path given with the order wins over one within the source; without either, the plugin is the
  // source's own root.
  const pluginPath = order.pluginPath ?? reference.pluginPath ?? ".";
  if (!isPortableRelativePluginPath(pluginPath)) {
    throw new Error("The plugin's path must lead from its source into a folder of it.");
  }
  const [, kind, name = ""] = /^(npm|github|git):(?!\/\/)(.*)$/s.exec(reference.source) ?? [];
  if (kind === "npm") return fetchPackage(name, pluginPath, home);
  if (kind === "github" && !/^[\w.-]+\/[\w.-]+$/.test(name)) throw new Error("Name the repository as owner/name.");
  const isRemote = kind || /^\w+:\/\/|^[^/\s]+@[^:\s]+:/.test(reference.source);
  return isRemote
    ? fetchRepository(kind ? name : reference.source, pluginPath, order.ref, home)
    : findFolder(reference.source, pluginPath);
}

async function findFolder(source: string, pluginPath: string): Promise<FetchedPlugin> {
  const root = expandHome(source);
  if (!isAbsolute(root)) {
    throw new Error("Name a folder from its root, a repository's address, or a package as npm:name.");
  }
  const folder = await findInside(root, pluginPath).catch((error: NodeJS.ErrnoException) => {
    throw error.code === "ENOENT" ? new Error(`There is no folder ${join(root, pluginPath)}.`) : error;
  });
  return { folder, origin: { source: "directory", installation: { identity: { kind: "directory", path: folder } } } };
}

async function fetchRepository(
  repository: string,
  pluginPath: string,
  ref: string | undefined,
  home: string,
): Promise<FetchedPlugin> {
  // Read before the folder is made, so that an address it throws for leaves nothing behind.
  const { url } = readAddress(repository);
  await mkdir(home, { recursive: true });
  await fetchClone(home, url, "source");
  const checkout = join(home, "source");
  // The closing `--` makes git take the ref as a revision and never as a file of the same name.
  if (ref) await git(checkout, ["checkout", "--quiet", asRef(ref), "--"]);
  // Taken after the checkout, so that it is the commit the ref led to and not the default
  // branch's.
  const commit = await findHead(checkout);
  // The origin is shown in the app, so it gets the address without the credentials that cloning
  // may have needed.
  const remote = withoutCredentials(url);
  const identity = { kind: "git" as const, remote, pluginPath };
  return {
    folder: await findInside(checkout, pluginPath),
    origin: { source: "git", remote, ref, commit, installation: { identity, currentRevision: commit } },
  };
}

const PackageLockSchema = z.object({
  packages: z.record(z.string(), z.object({ version: z.string().optional(), integrity: z.string().optional() })),
});

async function fetchPackage(requested: string, pluginPath: string, home: string): Promise<FetchedPlugin> {
  // Npm would also take folders, files and addresses of all kinds.
  const [, packageName] = /^((?:@[a-z\d][\w.-]*\/)?[a-z\d][\w.-]*)(?:@[\w.^~*+-]+)?$/i.exec(requested) ?? [];
  if (!packageName) throw new Error("This is not a package's name.");
  await mkdir(home, { recursive: true });
  // Npm looks in the folders above for a project when there is none here, and would install into
  // that one.
  await writeFile(join(home, "package.json"), '{ "private": true }\n');
  // Without `--ignore-scripts`, npm would run the install scripts of the package and its
  // dependencies.
  const options = ["--ignore-scripts", "--omit=dev", "--no-audit", "--no-fund", "--no-update-notifier"];
  try {
    const environment = { cwd: home, env: readCommandEnvironment() };
    await execute("npm", ["install", ...options, "--", requested], environment);
  } catch (error) {
    const { stderr, message } = error as Error & { stderr?: string };
    // Npm prints much; the reason found in that is told, or else the message of the failed
    // command.
    throw new Error(findReason(stderr ?? "") ?? message, { cause: error });
  }
  const lock = PackageLockSchema.parse(JSON.parse(await readFile(join(home, "package-lock.json"), "utf8")));
  const { version = "", integrity = "" } = lock.packages[`node_modules/${packageName}`] ?? {};
  const identity = { kind: "npm" as const, packageName, pluginPath };
  return {
    folder: await findInside(join(home, "node_modules", packageName), pluginPath),
    origin: {
      npm: { packageName, requestedSpec: requested, version, integrity },
      installation: { identity, currentRevision: version },
    },
  };
}
