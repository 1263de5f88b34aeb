import { createSerialQueue } from "../../../src/base/serial-queue.ts";
import { git, readSettings, type Setting } from "./git.ts";

const here = "refs/heads/";
const there = "refs/remotes/origin/";
export const usualNames = ["main", "master"];
const oneAfterAnother = createSerialQueue();

/** By which a branch remembers where it began. Newer versions of `gh` read it, too. */
const startSetting = ".gh-merge-base";

/** The branch that the one here began from and returns to: mostly the main one. As a full ref, like that. */
export async function findBase(cwd: string): Promise<string | null> {
  return findMainBranch(cwd, await findStart(cwd));
}

/**
 * The branch that others grow from and return to, as a full ref: the remote's, or this repository's own where it has all
 * of that and more. Null where no branch stands out. A stranger may have named it: `shortenRef` is for people's eyes.
 * With `start` it is the branch of that name, as long as there is one.
 */
export async function findMainBranch(cwd: string, start?: string): Promise<string | null> {
  const known = start ? [start, ...usualNames] : usualNames;
  let refs = await readRefs(cwd, known);
  const chosen = refs.get(`${there}HEAD`)?.target?.slice(there.length);
  if (chosen && !known.includes(chosen)) refs = await readRefs(cwd, [chosen, ...known]);
  const name = [start, chosen, ...usualNames].find((wanted) => refs.has(here + wanted) || refs.has(there + wanted));
  const [ours, theirs] = [refs.get(here + name), refs.get(there + name)];
  if (!name || !theirs) return name ? here + name : null;
  // Seen from the branch itself, what is new is what the remote lacks.
  if (!ours || ours.isCurrent) return there + name;
  const hasAll = ours.commit === theirs.commit || ours.comparison === ">";
  return (hasAll ? here : there) + name;
}

/** The branch that the one here began from, if that was another than the main one. It may be gone. */
export async function findStart(cwd: string, known?: readonly Setting[]): Promise<string | undefined> {
  const settings = known ?? (await readSettings(cwd));
  if (!settings.some(({ name }) => name.endsWith(startSetting))) return undefined;
  const branch = (await git(cwd, ["branch", "--show-current"])).trim();
  const start = settings.findLast(({ name }) => name === `branch.${branch}${startSetting}`)?.value;
  return start === branch ? undefined : start;
}

/**
 * Has a branch compared with another one, and returned to that. `start` is the name that the remote has for it. Answers
 * whether that is new. A commit or a tag is no branch to return to.
 */
export async function setStart(cwd: string, branch: string, start: string): Promise<boolean> {
  const places = [here + start, there + start];
  const isThere = (await git(cwd, ["for-each-ref", "--count=1", "--format=x", ...places])) !== "";
  const main = (await findMainBranch(cwd))?.replace(here, "").replace(there, "");
  // Git would take a name that begins with a dash as an option.
  if (!isThere || start === branch || !main || start.startsWith("-")) return false;
  const setting = `branch.${branch}${startSetting}`;
  const known = (await readSettings(cwd)).findLast(({ name }) => name === setting)?.value;
  if (start === (known ?? main)) return false;
  // Git refuses to write settings while it writes others, as when several worktrees are made at once.
  await oneAfterAnother(() => git(cwd, ["config", ...(start === main ? ["--unset-all", setting] : [setting, start])]));
  return true;
}

/** As people call it: "main", "origin/main". */
export function shortenRef(ref: string): string {
  return ref.replace(/^refs\/(heads|remotes)\//, "");
}

interface Ref {
  commit: string;
  isCurrent: boolean;
  /** What it stands for, where it is not a branch itself. */
  target: string | undefined;
  /** With the remote branch that it follows: "<" when it lacks something, ">" when it has more. */
  comparison: string | undefined;
}

async function readRefs(cwd: string, names: readonly string[]): Promise<Map<string, Ref>> {
  const places = names.flatMap((name) => [here + name, there + name]);
  const format = "--format=%(refname)%00%(objectname)%00%(HEAD)%00%(symref)%00%(upstream:trackshort)";
  const lines = (await git(cwd, ["for-each-ref", format, `${there}HEAD`, ...places])).split("\n");
  return new Map(
    lines.map((line) => {
      const [ref = "", commit = "", head, target, comparison] = line.split("\0");
      return [ref, { commit, isCurrent: head === "*", target, comparison }];
    }),
  );
}
