import { git } from "./git.ts";

/**
 * The branch that others grow from and return to: the remote's, or this repository's own where it has all of that
 * and more. Null where no branch stands out.
 */
export async function findBase(cwd: string): Promise<string | null> {
  const [current, chosen] = await Promise.all([findTarget(cwd, "HEAD"), findTarget(cwd, "refs/remotes/origin/HEAD")]);
  const names = [chosen.replace("origin/", ""), "main", "master"].filter(Boolean);
  const places = names.flatMap((name) => [`refs/heads/${name}`, `refs/remotes/origin/${name}`]);
  const refs = await git(cwd, ["for-each-ref", "--format=%(refname:short) %(objectname)", ...places]);
  const commits = new Map(refs.split("\n").map((line) => line.split(" ") as [string, string]));

  const name = names.find((wanted) => commits.has(wanted) || commits.has(`origin/${wanted}`));
  if (!name) return null;
  const [ours, theirs] = [commits.get(name), commits.get(`origin/${name}`)];
  if (!theirs) return name;
  // Seen from the branch itself, what is new is what the remote lacks.
  if (!ours || name === current) return `origin/${name}`;
  const hasAll = ours === theirs || (await isAncestor(cwd, theirs, ours));
  return hasAll ? name : `origin/${name}`;
}

/** The branch that a ref stands for; empty when it stands for none. */
async function findTarget(cwd: string, ref: string): Promise<string> {
  return (await git(cwd, ["symbolic-ref", "--quiet", "--short", ref]).catch(() => "")).trim();
}

async function isAncestor(cwd: string, older: string, newer: string): Promise<boolean> {
  return git(cwd, ["merge-base", "--is-ancestor", older, newer]).then(
    () => true,
    () => false,
  );
}
