import { setTimeout as sleep } from "node:timers/promises";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import type { WorkspaceDescriptorPayload } from "../../../src/protocol/workspace-records.ts";
import { titleFrom } from "../agents/new-agent.ts";
import { git } from "../checkouts/git.ts";
import { makeWorkspace, type WorkspaceSource } from "../workspaces/make-workspace.ts";
import type { World } from "../world.ts";
import { findProjectRoot, joinParts, show, tellInstructions } from "./material.ts";

/** In milliseconds. */
const longestWait = 20_000;
/** The same where a new branch waits for its name, which it keeps. */
const longestWaitForBranch = 5000;
const longestTitle = 80;
const longestBranch = 60;
/** In characters, of the message. */
const mostShown = 6000;

const task =
  "Name a piece of work by the first message about it. Write two lines. The first is 'Title: ' and at most 50 " +
  "characters by which its person finds it in a list, in the language of the message. The second is 'Branch: ' and a " +
  "short name for its git branch, of lower-case words with hyphens.";

interface Names {
  title: string;
  branch: string | undefined;
}

type Wishes = NonNullable<Parameters<typeof makeWorkspace>[2]>;

/**
 * Makes a workspace that a model names after the first message. Its title comes when it comes. Only a new branch for which
 * nobody has chosen a name waits for it, and not for long. `provider` is whose model it may be.
 */
export async function makeNamedWorkspace(
  world: World,
  source: WorkspaceSource,
  wishes: Wishes,
  provider: string | undefined,
): Promise<WorkspaceDescriptorPayload> {
  const isBranchOpen = needsBranchName(source);
  if (!wishes.firstPrompt?.trim() || (wishes.title && !isBranchOpen)) return makeWorkspace(world, source, wishes);
  const naming = findNames(world, source, wishes.firstPrompt, provider);
  const names = isBranchOpen && (await Promise.race([naming, sleep(longestWaitForBranch, undefined, { ref: false })]));
  const branchIdea = names ? await fitBranch(findFolder(world, source), names.branch) : undefined;
  const workspace = await makeWorkspace(world, source, { ...wishes, branchIdea });
  if (!wishes.title) void naming.then((found) => found && giveTitle(world, workspace, found.title));
  return workspace;
}

/** Throws for a project that the host doesn't have. */
const findFolder = ({ projects }: World, source: WorkspaceSource): string =>
  source.kind === "directory" ? source.path : (source.cwd ?? projects.get(source.projectId ?? "").root);

/** Apps send a name for the folder along, which is made of random words. */
function needsBranchName(source: WorkspaceSource): boolean {
  if (source.kind !== "worktree" || source.action === "checkout") return false;
  return !source.branchName && !source.checkoutSource && source.githubPrNumber === undefined;
}

/** Nothing when nobody has found any in time. */
function findNames(
  world: World,
  source: WorkspaceSource,
  message: string,
  provider: string | undefined,
): Promise<Names | undefined> {
  return world.questions.ask({
    async tell() {
      const folder = findFolder(world, source);
      const root = (await findProjectRoot(folder)) ?? folder;
      return joinParts(
        task,
        await tellInstructions(root, "title"),
        await tellInstructions(root, "branchName"),
        show("message", message.trim().slice(0, mostShown)),
      );
    },
    provider,
    time: longestWait,
    read: readNames,
    play() {
      const title = titleFrom(message);
      return title ? { title, branch: toBranchName(title) } : undefined;
    },
  });
}

function readNames(words: string): Names {
  const find = (name: string) =>
    new RegExp(`^\\W*${name}\\W*:(.+)$`, "im").exec(words)?.[1]?.replaceAll(/^[\s*_"'`]+|[\s*_"'`.]+$/g, "");
  const title = find("title");
  if (!title || title.length > longestTitle) throw new Error("The answer has no title in it.");
  return { title, branch: toBranchName(find("branch") ?? "") };
}

function toBranchName(text: string): string | undefined {
  const name = text.replaceAll(/[^\p{L}\p{N}._/-]+/gu, "-").replaceAll(/^[-./]+|[-./]+$/g, "");
  return name && name.length <= longestBranch ? name : undefined;
}

/**
 * Git keeps branches like files: beside "fix" there can be no "fix/total", nor the other way round. Nothing for what can't
 * be a branch's name.
 */
async function fitBranch(folder: string, name: string | undefined): Promise<string | undefined> {
  if (!name) return undefined;
  try {
    await git(folder, ["check-ref-format", "--branch", name]);
    const branches = await git(folder, ["for-each-ref", "--format=%(refname:lstrip=2)", "refs/heads"]);
    const wanted = name.toLowerCase();
    const isInTheWay = (branch: string) => branch.startsWith(`${wanted}/`) || wanted.startsWith(`${branch}/`);
    return branches.toLowerCase().trim().split("\n").some(isInTheWay) ? name.replaceAll("/", "-") : name;
  } catch {
    return undefined;
  }
}

/** Unless somebody has named it otherwise by now. */
async function giveTitle(
  { workspaces }: World,
  { id, title }: WorkspaceDescriptorPayload,
  found: string,
): Promise<void> {
  const now = workspaces.has(id) ? workspaces.get(id) : undefined;
  if (!now || now.archivedAt || now.title !== title) return;
  await workspaces
    .change(id, { title: found })
    .catch((error: unknown) => console.warn(`[Workspaces] ${id} keeps its name. ${toErrorMessage(error)}`));
}
