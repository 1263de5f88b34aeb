import { readdir } from "node:fs/promises";
import { basename, dirname, join, relative, resolve } from "node:path";
import type { z } from "zod";
import { joinRun } from "../../../src/base/join-run.ts";
import type { WorkspaceCreateRequestSchema } from "../../../src/protocol/workspace-messages.ts";
import type { WorkspaceDescriptorPayload } from "../../../src/protocol/workspace-records.ts";
import { setStart } from "../checkouts/find-base.ts";
import { asRef, git } from "../checkouts/git.ts";
import { findRoots } from "../checkouts/read-checkout.ts";
import { expandHome } from "../files/from-home.ts";
import { titleFrom } from "../agents/new-agent.ts";
import type { World } from "../world.ts";
import { addProject } from "./add-project.ts";
import { fetchChangeRequest, followRequest } from "./fetch-change-request.ts";
import type { Project } from "./projects.ts";
import type { UnfinishedWorktree } from "./unfinished-worktrees.ts";
import { makeWorkspaceId, type Workspace } from "./workspace.ts";

export type WorkspaceSource = z.infer<typeof WorkspaceCreateRequestSchema>["source"];
type WorktreeSource = Extract<WorkspaceSource, { kind: "worktree" }>;
interface Wishes extends Partial<Pick<Workspace, "id" | "title" | "creationKey">> {
  /** What its first agent is told. */
  firstPrompt?: string | undefined;
  /** For a new branch that is given no name. It gets another ending if it is taken. */
  branchIdea?: string | undefined;
}

/** Makes a workspace in a folder that is there, or in a new worktree. */
export async function makeWorkspace(
  world: World,
  source: WorkspaceSource,
  { firstPrompt = "", branchIdea, ...wishes }: Wishes = {},
): Promise<WorkspaceDescriptorPayload> {
  const { projects, workspaces } = world;
  if (source.kind === "directory") {
    const project = await findProject(world, source.path, source.projectId);
    const directory = resolve(source.path);
    const title = wishes.title ?? nameBesideOthers(world, directory, firstPrompt);
    return workspaces.add(project, { ...wishes, title, directory });
  }
  const project =
    source.cwd === undefined
      ? projects.get(source.projectId ?? "")
      : await findProject(world, source.cwd, source.projectId);
  const wantedRequest = source.checkoutSource ?? (source.githubPrNumber && { number: source.githubPrNumber });
  const request = wantedRequest ? await fetchChangeRequest(world, project.root, wantedRequest) : null;
  const wanted = request ? { ...source, ...request.checkout } : source;
  const idea = request?.branchIdea ?? branchIdea;
  const from = (wanted.refName ?? wanted.baseBranch ?? "").replace("refs/heads/", "");
  const blockedSource = request?.blockedSource ?? (await world.setups.findBlockedSource(project, from));
  const { steps, ...place } = await planWorktree(world, project, { ...wanted, branchIdea: idea });
  const id = wishes.id ?? makeWorkspaceId();
  let workspace: WorkspaceDescriptorPayload;
  try {
    await git(project.root, ["worktree", "add", "--quiet", ...steps], { withoutHooks: blockedSource !== undefined });
    if (blockedSource) await world.setups.block({ id, ...place }, blockedSource);
    if (request?.followed) await followRequest(project.root, place.branch ?? "", request.followed);
    const start = request ? request.base : from.replace(/^(refs\/remotes\/)?origin\//, "");
    if (start) await setStart(project.root, place.branch ?? "", start);
    workspace = await workspaces.add(project, { ...wishes, ...place, id, isWorktree: true });
  } catch (error) {
    await world.unfinishedWorktrees.undo(place.directory);
    throw error;
  }
  await world.unfinishedWorktrees.end(place.directory);
  if (!blockedSource) world.setups.start(id);
  return workspace;
}

/** A client names both, from a link perhaps: a folder is opened only as what it is. */
async function findProject(world: World, folder: string, id: string | undefined): Promise<Project> {
  if (!id) return addProject(world, folder);
  const project = world.projects.get(id);
  const path = resolve(folder);
  const isWithin = !relative(project.root, path).startsWith("..");
  if (isWithin || (await findRoots(path))?.mainRoot === project.root) return project;
  throw new Error(`The folder ${path} does not belong to the project ${basename(project.root)}.`);
}

/** All workspaces in one folder are on the same branch, so only the first is simply called as that. */
function nameBesideOthers({ workspaces }: World, directory: string, firstPrompt: string): string | null {
  const others = workspaces.directory.entries.filter(({ workspaceDirectory }) => workspaceDirectory === directory);
  if (others.length === 0) return null;
  const names = others.map(({ title, name }) => title ?? name);
  return findFreeName(titleFrom(firstPrompt) ?? others[0]!.name, names);
}

/** The workspace of a folder: the one that is there, or a new one. Several who open it at once get the same. */
export function openWorkspace(world: World, folder: string): Promise<WorkspaceDescriptorPayload> {
  const path = resolve(expandHome(folder));
  return joinRun(world.workspaces.openings, path, () => findOrMake(world, path));
}

async function findOrMake(world: World, path: string): Promise<WorkspaceDescriptorPayload> {
  const find = () => world.workspaces.directory.entries.find(({ workspaceDirectory }) => workspaceDirectory === path);
  if (!find()) await addProject(world, path); // It may bring the workspace along.
  return find() ?? makeWorkspace(world, { kind: "directory", path });
}

/** Chooses names for it that nothing else gets meanwhile. `steps` is for git. */
async function planWorktree(
  { home, unfinishedWorktrees, workspaces }: World,
  { root, id }: Project,
  { action = "branch-off", refName, baseBranch, branchName, branchIdea, worktreeSlug }: WorktreeSource & Wishes,
): Promise<Pick<Workspace, "directory" | "branch"> & { steps: string[] }> {
  const given = action === "checkout" ? refName : branchName;
  const wanted = given || branchIdea || worktreeSlug || `work-${Date.now().toString(36)}`;
  const isNamed = action === "checkout" || branchName !== undefined;
  const start = asRef(refName ?? baseBranch ?? "HEAD");
  const { directory, branch } = await unfinishedWorktrees.begin(async (all) => {
    const others = all.filter((other) => other.root === root);
    const name = isNamed ? asRef(wanted) : await findFreeBranch(root, asRef(wanted), others);
    const newBranch = action === "checkout" ? undefined : await describeNewBranch(root, name, start);
    return {
      root,
      directory: await findFreeFolder(join(home, "worktrees", id), toSlug(worktreeSlug || name), [
        ...workspaces.folders,
        ...others.map((other) => other.directory),
      ]),
      branch: name,
      ...(newBranch && { newBranch }),
    };
  });
  // A new branch gets a place of its own on the remote: else it would be pushed to where it comes from.
  const steps = action === "checkout" ? [directory, branch] : ["--no-track", "-b", branch, directory, start];
  return { directory, branch, steps };
}

/** Nothing for one that is there already, or can't begin there: git says so by itself. */
async function describeNewBranch(root: string, name: string, start: string) {
  const find = async (ref: string) =>
    (await git(root, ["rev-parse", "--verify", "--quiet", ref]).catch(() => "")).trim();
  const commit = (await find(`refs/heads/${name}`)) ? "" : await find(`${start}^{commit}`);
  return commit ? { name, commit } : undefined;
}

/** For folders, and for branches that were given no name. */
export function toSlug(name: string): string {
  return name.toLowerCase().replaceAll(/[^\p{L}\p{N}]+/gu, "-");
}

/** Gives the name another ending if it is taken. */
async function findFreeBranch(root: string, name: string, others: UnfinishedWorktree[]): Promise<string> {
  const branches = await git(root, ["for-each-ref", "--format=%(refname:lstrip=2)", "refs/heads"]);
  const coming = others.flatMap(({ newBranch }) => newBranch?.name ?? []);
  // Where there is a branch "tidy/tests", git can have none that is called "tidy".
  const taken = [...branches.split("\n"), ...coming].flatMap((branch) => {
    const parts = branch.split("/");
    return parts.map((_, index) => parts.slice(0, index + 1).join("/"));
  });
  return findFreeName(name, taken);
}

/**
 * Several branches can have the same slug. `others` are folders that may be gone, and still belong to a workspace: an
 * archived one comes back to its own.
 */
async function findFreeFolder(parent: string, slug: string, others: string[]): Promise<string> {
  const present = await readdir(parent).catch((error: NodeJS.ErrnoException) => {
    if (error.code !== "ENOENT") throw error;
    return [];
  });
  const owned = others.filter((folder) => dirname(folder) === parent).map((folder) => basename(folder));
  return join(parent, findFreeName(slug, [...present, ...owned]));
}

function findFreeName(wanted: string, names: string[]): string {
  const taken = new Set(names);
  let name = wanted;
  for (let number = 2; taken.has(name); number++) name = `${wanted}-${number}`;
  return name;
}
