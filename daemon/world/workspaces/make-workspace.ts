import { readdir } from "node:fs/promises";
import { join, resolve } from "node:path";
import type { z } from "zod";
import type { WorkspaceCreateRequestSchema } from "../../../src/protocol/workspace-messages.ts";
import type { WorkspaceDescriptorPayload } from "../../../src/protocol/workspace-records.ts";
import { asRef, git } from "../checkouts/git.ts";
import type { World } from "../world.ts";
import type { Project } from "./projects.ts";
import type { Workspace } from "./workspace.ts";

export type WorkspaceSource = z.infer<typeof WorkspaceCreateRequestSchema>["source"];
type WorktreeSource = Extract<WorkspaceSource, { kind: "worktree" }>;
type Wishes = Partial<Pick<Workspace, "id" | "title" | "creationKey">>;

/** Makes a workspace in a folder that is there, or in a new worktree. */
export async function makeWorkspace(
  world: World,
  source: WorkspaceSource,
  wishes: Wishes = {},
): Promise<WorkspaceDescriptorPayload> {
  const { projects, workspaces } = world;
  if (source.kind === "directory") {
    const project = source.projectId ? projects.get(source.projectId) : await projects.add(source.path);
    return workspaces.add(project, { ...wishes, directory: resolve(source.path) });
  }
  const project = source.projectId ? projects.get(source.projectId) : await projects.add(source.cwd ?? ".");
  const number = source.checkoutSource?.number ?? source.githubPrNumber;
  const request = number === undefined ? null : await findChangeRequest(world, project, number);
  const branch = await addWorktree(world, project, request ? { ...source, ...request.checkout } : source);
  const workspace = await workspaces.add(project, { ...wishes, ...branch, isWorktree: true });
  if (request?.blockedSource) world.setups.block(workspace.id, request.blockedSource);
  else world.setups.start(workspace.id);
  return workspace;
}

/** The workspace of a folder: the one that is there, or a new one. */
export async function openWorkspace(world: World, folder: string): Promise<WorkspaceDescriptorPayload> {
  const path = resolve(folder);
  const known = world.workspaces.directory.entries.find(({ workspaceDirectory }) => workspaceDirectory === path);
  return known ?? makeWorkspace(world, { kind: "directory", path });
}

/** Its branch has to be here already. One of another repository is called "owner:branch", as forges write it. */
async function findChangeRequest({ forge }: World, { root }: Project, number: number) {
  const { items } = await forge.search({ cwd: root, query: `#${number}`, kinds: ["change_request"] });
  const item = items.find((each) => each.number === number);
  if (!item?.headRefName) throw new Error(`This host finds no change request ${number}.`);
  const [branch, owner] = item.headRefName.split(":").toReversed();
  const checkout = { action: "checkout" as const, refName: branch! };
  const repository = item.projectPath?.split("/").at(-1);
  const blockedSource = owner && {
    kind: "change_request" as const,
    forge: item.forge ?? "github",
    number,
    headRepository: repository ? `${owner}/${repository}` : owner,
  };
  return { checkout, ...(blockedSource && { blockedSource }) };
}

async function addWorktree(
  { home }: World,
  { root, id }: Project,
  { action = "branch-off", refName, baseBranch, branchName, worktreeSlug }: WorktreeSource,
): Promise<Pick<Workspace, "directory" | "branch">> {
  const wanted = (action === "checkout" ? refName : branchName) ?? worktreeSlug ?? `work-${Date.now().toString(36)}`;
  const isNamed = action === "checkout" || branchName !== undefined;
  const branch = isNamed ? asRef(wanted) : await findFreeBranch(root, asRef(wanted));
  const directory = await findFreeFolder(join(home, "worktrees", id), toSlug(worktreeSlug ?? branch));
  const start = asRef(refName ?? baseBranch ?? "HEAD");
  // A new branch gets a place of its own on the remote: else it would be pushed to where it comes from.
  const what = action === "checkout" ? [directory, branch] : ["--no-track", "-b", branch, directory, start];
  await git(root, ["worktree", "add", "--quiet", ...what]);
  return { directory, branch };
}

function toSlug(name: string): string {
  return name.toLowerCase().replaceAll(/[^\p{L}\p{N}]+/gu, "-");
}

/** A creation that the daemon's end cut short has left its branch behind, and comes again with the same slug. */
async function findFreeBranch(root: string, name: string): Promise<string> {
  const branches = await git(root, ["for-each-ref", "--format=%(refname:lstrip=2)", "refs/heads"]);
  return findFreeName(name, branches.split("\n"));
}

/** Several branches can have the same slug. */
async function findFreeFolder(parent: string, slug: string): Promise<string> {
  return join(parent, findFreeName(slug, await readdir(parent).catch(() => [])));
}

function findFreeName(wanted: string, names: string[]): string {
  const taken = new Set(names);
  let name = wanted;
  for (let number = 2; taken.has(name); number++) name = `${wanted}-${number}`;
  return name;
}
