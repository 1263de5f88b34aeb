import { mkdir, stat } from "node:fs/promises";
import { isAbsolute, join } from "node:path";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { joinRun } from "../../../src/base/join-run.ts";
import type { ProjectGithubCloneProtocol } from "../../../src/protocol/project-messages.ts";
import { git } from "../checkouts/git.ts";
import { expandHome } from "../files/from-home.ts";

interface Address {
  url: string;
  /** Of the folder that it gets. */
  name: string;
}

/** An owner and a name, or an address that git fetches from over a network: others could run a command, or read files. */
export function readAddress(repo: string, protocol: ProjectGithubCloneProtocol = "https"): Address {
  const [, owner, ownedName] = /^([\w.][\w.-]*)\/([\w.][\w.-]*?)(?:\.git)?$/.exec(repo) ?? [];
  const url = owner
    ? `${protocol === "ssh" ? "git@github.com:" : "https://github.com/"}${owner}/${ownedName}.git`
    : repo;
  const isRemote = /^(?:https?|ssh|git):\/\/[^-\s/]\S*\/\S+$|^[\w.][\w.-]*@[\w.][\w.-]*:[^-\s]\S*$/i.test(url);
  const name =
    ownedName ??
    url
      .replace(/(?:\.git)?\/*$/, "")
      .split(/[/:]/)
      .at(-1) ??
    "";
  if (!isRemote || !/^[\w.][\w.-]*$/.test(name) || /^\.+$/.test(name)) {
    throw new Error("This is not a repository's address.");
  }
  return { url, name };
}

/** Git names the address in what it says, and that may hold a password. */
export const withoutCredentials = (text: string) => text.replaceAll(/:\/\/[^\s/@]+@/g, "://");

/** Those that are under way, by address and folder. */
const clones = new Map<string, Promise<string>>();

/**
 * Gives the new folder. It can take long: who has lost the line meanwhile and asks again waits for the same one. What
 * failed half-way is left to git, which takes it away again.
 */
export async function cloneRepository(
  repo: string,
  targetDirectory: string,
  protocol: ProjectGithubCloneProtocol = "https",
): Promise<string> {
  const { url, name } = readAddress(repo, protocol);
  const parent = expandHome(targetDirectory);
  if (!isAbsolute(parent)) throw new Error("A repository is cloned into a folder that is named from its root.");
  return joinRun(clones, JSON.stringify([url, join(parent, name)]), () => cloneInto(parent, url, name));
}

async function cloneInto(parent: string, url: string, name: string): Promise<string> {
  await mkdir(parent, { recursive: true });
  const checkoutPath = join(parent, name);
  const isTaken = await stat(checkoutPath).then(
    () => true,
    () => false,
  );
  if (isTaken) throw new Error(`There is a folder ${checkoutPath} already.`);
  await fetchClone(parent, url, name);
  return checkoutPath;
}

/** `url` comes from `readAddress`, and the folder must not be there yet. */
export async function fetchClone(parent: string, url: string, name: string): Promise<void> {
  // A safe address must not lead on to an unsafe one.
  const protocols = /^http:/i.test(url) ? "http:https" : "https:ssh:git";
  try {
    await git(parent, ["clone", "--quiet", "--", url, name], { env: { GIT_ALLOW_PROTOCOL: protocols } });
  } catch (error) {
    // Without its cause, which has the address in full.
    // oxlint-disable-next-line eslint/preserve-caught-error
    throw new Error(withoutCredentials(toErrorMessage(error)));
  }
}
