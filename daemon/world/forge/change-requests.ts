import { setTimeout as sleep } from "node:timers/promises";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { parseRemoteUrl } from "../../../src/protocol/forge-links.ts";
import type { MergeMethod } from "../../../src/protocol/pull-request-messages.ts";
import { requireBranch } from "../checkouts/branches.ts";
import { push } from "../checkouts/change-checkout.ts";
import { CheckoutActionError } from "../checkouts/checkout-error.ts";
import { findMainBranch, findStart } from "../checkouts/find-base.ts";
import { git, readSettings } from "../checkouts/git.ts";
import { withForgesName } from "../checkouts/ssh-names.ts";
import { expandShortcut } from "../checkouts/url-shortcuts.ts";
import { findHeadName } from "./choose-request.ts";
import { ForgeError } from "./forge-error.ts";
import type { RequestDetails } from "./forge-module.ts";
import type { ForChange, Forge } from "./forge.ts";

export interface RequestText {
  title?: string | undefined;
  body?: string | undefined;
}
export interface WantedRequest {
  /** What is to be merged. */
  branch: string | null;
  baseRef?: string | undefined;
  /** Asked once it is sure that there is no request yet. `ref` is that of the branch. */
  write: (ref: string) => Promise<RequestText>;
}

/** In milliseconds. After an answer that got lost, or that came too early, the forge is asked again this much later. */
const laterLooks = [500, 1500, 3000];

async function lookUntil<Answer>(isEnough: (answer: Answer) => boolean, ask: () => Promise<Answer>): Promise<Answer> {
  let answer = await ask();
  for (const pause of laterLooks) {
    if (isEnough(answer)) break;
    await sleep(pause);
    answer = await ask();
  }
  return answer;
}

function refuse(message: string): never {
  throw new CheckoutActionError("NOT_ALLOWED", message);
}

/** Pushes the branch and makes a request of it. Where there is one already, gives that. */
export async function createRequest(forge: Forge, cwd: string, { branch: wanted, baseRef, write }: WantedRequest) {
  const branch = requireBranch(wanted);
  const before = await forge.findForChange(cwd, branch);
  const { checkout, request, findRequest } = before;
  if (!isOpen(request) && checkout.aheadBehind?.ahead === 0) refuse("This branch has nothing new yet.");
  const { own, project, base } = await findTarget(cwd, before, baseRef);
  if (project === own && branch === base) refuse("There is no other branch to merge into.");
  await push(cwd, branch); // The forge can have taken seconds. This fails where another branch is checked out by now.
  const present = await findRequest();
  if (isOpen(present)) return describe(present);
  const ref = `refs/heads/${branch}`;
  const { title, body = "" } = await write(ref);
  const words = { title: title?.trim() || (await git(cwd, ["log", "-1", "--format=%s", ref, "--"])).trim(), body };
  const head = findHeadName(checkout) ?? branch;
  try {
    return await before.forge.create(project, { ...words, headProject: own, head, base });
  } catch (error) {
    // It may have been made all the same, or by somebody else meanwhile: there must never be a second one.
    const find = () => findRequest().catch(() => undefined);
    const made = await (isLost(error) ? lookUntil(isOpen, find) : find());
    if (isOpen(made)) return describe(made);
    throw error;
  }
}

const isOpen = (request: RequestDetails | undefined): request is RequestDetails => request?.found.state === "open";
const describe = ({ status, found }: RequestDetails) => ({ number: found.number, url: status.url });
const isLost = (error: unknown) => error instanceof ForgeError && error.kind === "unreachable";

/** A fork's branch goes to the repository that it was forked from if the checkout knows that one, too. */
async function findTarget(cwd: string, { forge, project, checkout }: ForChange, baseRef: string | undefined) {
  const { project: own, parent, defaultBranch } = await forge.readProject(project);
  const host = parseRemoteUrl(checkout.remoteUrl)?.host;
  const settings = parent ? await readSettings(cwd) : [];
  const remotes = await Promise.all(
    settings
      .filter(({ name }) => /^remote\..*\.url$/.test(name))
      .map(async ({ name, value }) => ({
        name,
        place: parseRemoteUrl(await withForgesName(expandShortcut(value, settings))),
      })),
  );
  const path = `/${parent?.toLowerCase()}`;
  const remote = remotes.find(({ place }) => place?.host === host && place?.path.toLowerCase() === path);
  if (!parent || !remote) {
    const base = baseRef ?? (await findStartOn(cwd, "origin")) ?? (await findMainBranch(cwd));
    return { own, project: own, base: base ? withoutRemote(base, "origin") : defaultBranch };
  }
  const target = await forge.readProject(parent);
  const remoteName = remote.name.slice("remote.".length, -".url".length);
  const base = baseRef ?? (await findStartOn(cwd, remoteName)) ?? target.defaultBranch;
  return { own, project: target.project, base: withoutRemote(base, remoteName) };
}

/** Where the branch began, unless the remote lacks that by now, as when it was merged. */
async function findStartOn(cwd: string, remote: string): Promise<string | undefined> {
  const start = await findStart(cwd);
  return start && (await git(cwd, ["ls-remote", "--heads", remote, `refs/heads/${start}`])) ? start : undefined;
}

function withoutRemote(ref: string, remote: string): string {
  const name = ref.replace(/^refs\/(heads|remotes)\//, "");
  return name.startsWith(`${remote}/`) ? name.slice(remote.length + 1) : name;
}

/**
 * Merges just what is checked out, and resolves when the forge says that it is merged. `shownCommit` is the one whose checks
 * somebody has seen: an agent can have pushed more since.
 */
export async function mergeRequest(
  forge: Forge,
  cwd: string,
  { branch, method, shownCommit }: { branch: string | null; method: MergeMethod; shownCommit?: string | undefined },
): Promise<void> {
  const change = await requireOpen(forge, cwd, branch);
  const { found } = change.request;
  const commit = await requireSame(forge, cwd, change);
  if (shownCommit && shownCommit !== commit) refuse("There are newer commits than those that were shown. Look again.");
  const read = () => change.forge.readRequest(found);
  try {
    await change.forge.merge(found, { method, commit });
  } catch (error) {
    await explainFailure(cwd, { error, commit, read, isDone: isMerged });
  }
  const { state } = (await lookUntil((request) => !isOpen(request), read)).found;
  await follow(cwd);
  if (state !== "merged") refuse("The forge has not merged it yet.");
}

/** Has the forge merge what is checked out as soon as it may; without a method it doesn't any more. */
export async function setAutoMerge(
  forge: Forge,
  cwd: string,
  { branch, method }: { branch: string | null; method: MergeMethod | null },
): Promise<void> {
  const change = await requireOpen(forge, cwd, branch);
  const { found } = change.request;
  if (method) {
    const commit = await requireSame(forge, cwd, change);
    const read = () => change.forge.readRequest(found);
    await change.forge
      .mergeWhenReady(found, { method, commit })
      .catch((error: unknown) => explainFailure(cwd, { error, commit, read, isDone: isAccepted }));
  } else {
    await change.forge.cancelMerge(found).catch(async (error: unknown) => {
      if ((await change.forge.readRequest(found)).isWaitingToMerge) throw error;
    });
  }
  await follow(cwd);
}

const isMerged = ({ found }: RequestDetails) => found.state === "merged";
const isAccepted = (request: RequestDetails) => isMerged(request) || request.isWaitingToMerge;

/** The checkout learns what the forge has changed. The remote may be away by now: that is done all the same. */
const follow = (cwd: string) => git(cwd, ["fetch", "--quiet", "origin"]).catch(() => {});

async function requireOpen(
  forge: Forge,
  cwd: string,
  branch: string | null,
): Promise<ForChange & { request: RequestDetails }> {
  const change = await forge.findForChange(cwd, branch);
  if (!isOpen(change.request)) refuse("This branch has no open change request.");
  return { ...change, request: change.request };
}

/** Gives the commit that may be merged: the one that is checked out, if the request ends with it. */
async function requireSame(forge: Forge, cwd: string, { checkout, request }: ForChange): Promise<string> {
  const { branch, commit } = checkout;
  const isSame = (latest: RequestDetails | undefined) => latest?.found.headCommit === commit;
  if (commit && isSame(request)) return commit;
  await follow(cwd);
  // What was pushed a moment ago may not have got to the request yet.
  const { checkout: now, findRequest } = await forge.findForChange(cwd, branch);
  const isPushed = now.aheadOfOrigin === 0 && now.behindOfOrigin === 0;
  return commit && isPushed && isSame(await lookUntil(isSame, findRequest)) ? commit : refuseMove();
}

const refuseMove = () => refuse("The forge has other commits of this branch than this host. Pull or push first.");

interface Failure {
  error: unknown;
  /** What was to be merged. */
  commit: string;
  read: () => Promise<RequestDetails>;
  /** Whether it looks as it should have come to look. */
  isDone: (request: RequestDetails) => boolean;
}

/** Returns where it has happened all the same, and fails else with the reason. */
async function explainFailure(cwd: string, { error, commit, read, isDone }: Failure): Promise<void> {
  const find = () => read().catch(() => undefined);
  const latest = await (isLost(error)
    ? lookUntil((request) => !!request && (isDone(request) || !isOpen(request)), find)
    : find());
  if (latest && isDone(latest) && latest.found.headCommit === commit) return;
  const isMoved = error instanceof ForgeError && error.kind === "moved";
  if (isMoved || (latest && latest.found.headCommit !== commit)) {
    await follow(cwd); // So that pulling them is offered.
    refuseMove();
  }
  if (latest?.status.mergeable !== "CONFLICTING") throw error;
  const words = toErrorMessage(error).replace(/[.\s]*$/, ".");
  throw new CheckoutActionError("MERGE_CONFLICT", `${words} Update the branch from its base, and solve the conflicts.`);
}
