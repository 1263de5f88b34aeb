import { findHead, git } from "../checkouts/git.ts";
import { findRoots } from "../checkouts/read-checkout.ts";
import { readWritingInstructions, type WrittenText } from "../workspaces/project-config.ts";
import type { World } from "../world.ts";

const listedSubjects = 10;

/** Leaves out what there is nothing of. */
export const joinParts = (...parts: (string | undefined)[]): string => parts.filter(Boolean).join("\n\n");

/** Tells a model what is no part of its task. */
export const show = (name: string, text: string): string | undefined =>
  text ? `<${name}>\n${text}\n</${name}>` : undefined;

/** What the project's settings say of such texts. */
export async function tellInstructions(root: string | undefined, kind: WrittenText): Promise<string | undefined> {
  const instructions = root && (await readWritingInstructions(root))[kind];
  return instructions ? `The project wants this of it, before all that is said here:\n${instructions}` : undefined;
}

export const findProjectRoot = async (cwd: string): Promise<string | undefined> => (await findRoots(cwd))?.mainRoot;

/** How the commits of this repository are worded. */
export async function tellStyle(cwd: string): Promise<string | undefined> {
  if (!(await findHead(cwd))) return undefined;
  const subjects = await git(cwd, ["log", "--no-merges", `--max-count=${listedSubjects}`, "--format=%s", "--"]);
  const latest = show("latest-commits", subjects.trimEnd());
  return latest && `Write in the style of the latest commits here, as far as nothing else is wanted:\n${latest}`;
}

/** Whose provider is asked where the host's settings name none. */
export function findLatestProvider({ workspaces, agents }: World, cwd: string): string | undefined {
  const here = workspaces.directory.entries.filter(({ workspaceDirectory }) => workspaceDirectory === cwd);
  const snapshots = here.flatMap(({ id }) => agents.inWorkspace(id).map(({ snapshot }) => snapshot));
  return snapshots.toSorted((one, other) => one.createdAt.localeCompare(other.createdAt)).at(-1)?.provider;
}
