import { git } from "./git.ts";

const here = "refs/heads/";
const there = "refs/remotes/origin/";
const usualNames = ["main", "master"];

/**
 * The branch that others grow from and return to, as a full ref: the remote's, or this repository's own where it has all
 * of that and more. Null where no branch stands out. A stranger may have named it: `shortenRef` is for people's eyes.
 */
export async function findBase(cwd: string): Promise<string | null> {
  let refs = await readRefs(cwd, usualNames);
  const chosen = refs.get(`${there}HEAD`)?.target?.slice(there.length);
  if (chosen && !usualNames.includes(chosen)) refs = await readRefs(cwd, [chosen]);
  const name = [chosen, ...usualNames].find((wanted) => refs.has(here + wanted) || refs.has(there + wanted));
  const [ours, theirs] = [refs.get(here + name), refs.get(there + name)];
  if (!name || !theirs) return name ? here + name : null;
  // Seen from the branch itself, what is new is what the remote lacks.
  if (!ours || ours.isCurrent) return there + name;
  const hasAll = ours.commit === theirs.commit || ours.comparison === ">";
  return (hasAll ? here : there) + name;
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
