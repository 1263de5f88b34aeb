import { join } from "node:path";
import { dequal } from "dequal";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { Listeners } from "../../../src/base/listeners.ts";
import { createSerialQueue } from "../../../src/base/serial-queue.ts";
import type { CheckoutPrStatus, CheckoutPrStatusPayload } from "../../../src/protocol/checkout-records.ts";
import { normalizeForge } from "../../../src/protocol/forge.ts";
import { FORGE_URL_GRAMMARS, forgeFromRemoteUrl, parseRemoteUrl } from "../../../src/protocol/forge-links.ts";
import type {
  CheckoutCheckDetails,
  CheckPipeline,
  ForgeSearchItem,
  MergeMethod,
} from "../../../src/protocol/pull-request-messages.ts";
import { push } from "../checkouts/change-checkout.ts";
import { CheckoutActionError } from "../checkouts/checkout-error.ts";
import type { Checkouts } from "../checkouts/checkouts.ts";
import { git } from "../checkouts/git.ts";
import { findRemoteUrl, type CheckoutSummary } from "../checkouts/read-checkout.ts";
import { JsonFile } from "../json-file.ts";
import { ForgeFileSchema, type ChangeRequestState, type ForgeFile, type ForgeTimeline } from "./forge-file.ts";
import { isPipelineAtWork, moveOn } from "./pipeline.ts";
import { canMerge, findRemoteFolder, mergeOnRemote } from "./remote-branches.ts";

interface ForgeSearch {
  cwd: string;
  query: string;
  limit?: number | undefined;
  kinds?: readonly ForgeSearchItem["kind"][] | undefined;
}

type ChangeRequest = Extract<ForgeSearchItem, { kind: "change_request" }>;
/** What the forge says of a folder's branch. */
export type ForgeAnswer = Omit<CheckoutPrStatusPayload, "cwd" | "requestId">;

const withoutRemote = (ref: string) => ref.replace(/^(refs\/heads\/|(refs\/remotes\/)?origin\/)/, "");

/** Plays the forge on which the repositories are at home. It really merges where their remote is on this machine. */
export class Forge {
  /** Tells in which folder a change request has come, gone or changed. */
  readonly changes = new Listeners<string>();
  readonly #file: JsonFile<typeof ForgeFileSchema>;
  readonly #checkouts: Checkouts;
  readonly #known = new Map<string, ForgeAnswer>();
  readonly #inTurn = createSerialQueue();

  constructor(home: string, checkouts: Checkouts) {
    this.#file = new JsonFile(join(home, "forge.json"), ForgeFileSchema);
    this.#checkouts = checkouts;
    checkouts.changes.add((cwd) => {
      this.read(cwd).catch((error: unknown) => console.warn(`[Forge] ${toErrorMessage(error)}`));
    });
  }

  async write(file: Pick<ForgeFile, "authState" | "items"> & Partial<ForgeFile>): Promise<void> {
    await this.#inTurn(() => this.#file.write({ states: {}, timelines: {}, checkDetails: {}, ...file }));
    await this.#readAll();
  }

  /** By number, or by words. Without a query, everything. */
  async search({ cwd, query, limit = 20, kinds }: ForgeSearch) {
    const forge = forgeFromRemoteUrl(await findRemoteUrl(cwd));
    if (!forge) return { authState: "no_remote", items: [], error: null };
    const file = await this.#file.read();
    if (!file) return { authState: "cli_missing", items: [], error: null };
    const { authState, items } = file;
    if (authState !== "authenticated")
      return { authState, items: [], error: authState === "error" ? "The forge can't be reached." : null };
    const words = query.toLowerCase().replace(/^[!#]/, "").split(/\s+/).filter(Boolean);
    const isFound = ({ number, title, body }: ForgeSearchItem) =>
      words.every((word) => `${number}` === word || `${title}\n${body}`.toLowerCase().includes(word));
    const found = items.filter((item) => (!kinds || kinds.includes(item.kind)) && isFound(item));
    return { authState, items: found.slice(0, limit), error: null };
  }

  /** As it was at the last look. */
  get(cwd: string): ForgeAnswer | undefined {
    return this.#known.get(cwd);
  }

  /** Asks the forge again. */
  read(cwd: string): Promise<ForgeAnswer> {
    return this.#inTurn(async () => {
      const answer = await this.#look(cwd);
      const before = this.#known.get(cwd);
      this.#known.set(cwd, answer);
      if (!dequal(before, answer)) this.changes.call(cwd);
      return answer;
    });
  }

  async readTimeline(number: number): Promise<ForgeTimeline> {
    const file = await this.#file.read();
    if (file?.authState !== "authenticated")
      return { items: [], error: { kind: "forbidden", message: "This host can't ask the forge." } };
    return file.timelines[number] ?? { items: [], error: null };
  }

  /** These pipelines don't really run: their jobs move on each time that they are asked for. */
  async readCheckDetails(run: number): Promise<CheckoutCheckDetails> {
    const { details, isDone } = await this.#inTurn(async () => {
      const file = await this.#file.read();
      const found = file?.checkDetails[run];
      if (!file || !found) refuse("The forge has nothing to say of this check.");
      const { pipeline } = found;
      if (!pipeline || !isPipelineAtWork(pipeline)) return { details: found, isDone: false };
      const next = moveOn(pipeline);
      const isOver = !isPipelineAtWork(next);
      const moved = { ...found, pipeline: next };
      const states = isOver ? endPipeline(file.states, next) : file.states;
      await this.#file.write({ ...file, checkDetails: { ...file.checkDetails, [run]: moved }, states });
      // A pipeline that is over is not asked for again, so its end has to show now.
      return { details: isOver ? moved : found, isDone: isOver };
    });
    if (isDone) await this.#readAll();
    return details;
  }

  async #readAll(): Promise<void> {
    for (const cwd of this.#known.keys()) await this.read(cwd);
  }

  /** Of the branch that is checked out, which is pushed first. */
  async create(
    cwd: string,
    { title, body, baseRef }: { title?: string; body?: string; baseRef?: string },
  ): Promise<{ url: string; number: number }> {
    const created = await this.#inTurn(async () => {
      const { file, checkout, branch } = await this.#requireBranch(cwd);
      const baseRefName = withoutRemote(baseRef ?? checkout.base ?? "");
      if (findRequest(file, branch)?.state === "open") refuse("This branch has a change request already.");
      if (!baseRefName || branch === baseRefName) refuse("There is no other branch to merge into.");
      if (checkout.aheadBehind?.ahead === 0) refuse("This branch has nothing new yet.");
      await push(cwd);
      const forge = forgeFromRemoteUrl(checkout.remoteUrl)!;
      const { host, path } = parseRemoteUrl(checkout.remoteUrl)!;
      const number = Math.max(0, ...file.items.map((item) => item.number)) + 1;
      const request: ChangeRequest = {
        kind: "change_request",
        forge,
        number,
        title: title?.trim() || (await git(cwd, ["log", "-1", "--format=%s"])).trim(),
        url: `https://${host}${path}${FORGE_URL_GRAMMARS[forge].changeRequestInfix}${number}`,
        state: "open",
        body: body ?? null,
        labels: [],
        projectPath: path.slice(1),
        baseRefName,
        headRefName: branch,
      };
      await this.#file.write({ ...file, items: [...file.items, request] });
      return request;
    });
    await this.read(cwd);
    return created;
  }

  async merge(cwd: string, method: MergeMethod): Promise<void> {
    await this.#inTurn(async () => {
      const { file, request } = await this.#requireRequest(cwd);
      const { number, title, headRefName, baseRefName } = request;
      const remote = await findRemoteFolder(cwd);
      const message = `${title} (#${number})`;
      await mergeOnRemote(remote, { base: baseRefName ?? "", head: headRefName ?? "", method, message });
      const items = file.items.map((item) => (item === request ? { ...item, state: "merged" } : item));
      await this.#file.write({ ...file, items });
      await git(cwd, ["fetch", "--quiet"]);
    });
    await this.read(cwd);
  }

  /** From now on the forge says that it would merge by itself. It has no checks to wait for, so it never does. */
  async setAutoMerge(cwd: string, method: MergeMethod | null): Promise<void> {
    await this.#inTurn(async () => {
      const { file, request } = await this.#requireRequest(cwd);
      const state = file.states[request.number] ?? (await this.#judge(cwd, request));
      const states = { ...file.states, [request.number]: withAutoMerge(state, method) };
      await this.#file.write({ ...file, states });
    });
    await this.read(cwd);
  }

  async #look(cwd: string): Promise<ForgeAnswer> {
    const checkout = this.#checkouts.get(cwd) ?? (await this.#checkouts.read(cwd));
    const forge = forgeFromRemoteUrl(checkout?.remoteUrl ?? null);
    const file = forge ? await this.#file.read() : undefined;
    const authState = forge ? (file?.authState ?? "cli_missing") : "no_remote";
    const githubFeaturesEnabled = authState === "authenticated";
    const answer = { authState, githubFeaturesEnabled, forge: forge ?? "github", error: null, status: null };
    const request = file && githubFeaturesEnabled ? findRequest(file, checkout?.branch) : undefined;
    if (!file || !request) return answer;
    const status = await this.#describe(cwd, file, request);
    return { ...answer, forge: status.forge, status };
  }

  async #describe(cwd: string, { states }: ForgeFile, request: ChangeRequest): Promise<CheckoutPrStatus> {
    const { number, url, title, state, projectPath = "", baseRefName, headRefName } = request;
    const [repoOwner, repoName] = projectPath.split("/");
    return {
      number,
      url,
      title,
      state,
      projectPath,
      repoOwner,
      repoName,
      forge: normalizeForge(request.forge),
      baseRefName: baseRefName ?? "",
      headRefName: headRefName ?? "",
      isMerged: state === "merged",
      ...(states[number] ?? (await this.#judge(cwd, request))),
    };
  }

  async #judge(cwd: string, { state, baseRefName, headRefName }: ChangeRequest): Promise<ChangeRequestState> {
    const branches = { base: baseRefName ?? "", head: headRefName ?? "" };
    const isReady =
      state === "open" &&
      (await findRemoteFolder(cwd).then(
        (remote) => canMerge(remote, branches),
        () => false,
      ));
    const methods = { mergeCommitAllowed: true, squashMergeAllowed: true, rebaseMergeAllowed: true };
    return {
      isDraft: false,
      mergeable: isReady ? "MERGEABLE" : state === "open" ? "CONFLICTING" : "UNKNOWN",
      checks: [],
      forgeSpecific: { forge: "github", mergeStateStatus: isReady ? "CLEAN" : "DIRTY", repository: methods },
    };
  }

  async #requireBranch(cwd: string): Promise<{ file: ForgeFile; checkout: CheckoutSummary; branch: string }> {
    const checkout = await this.#checkouts.read(cwd);
    const file = await this.#file.read();
    if (!checkout?.branch) refuse("There is no branch here.");
    if (!forgeFromRemoteUrl(checkout.remoteUrl) || file?.authState !== "authenticated") {
      refuse("This host can't ask the forge.");
    }
    return { file, checkout, branch: checkout.branch };
  }

  async #requireRequest(cwd: string): Promise<{ file: ForgeFile; request: ChangeRequest }> {
    const { file, branch } = await this.#requireBranch(cwd);
    const request = findRequest(file, branch);
    if (request?.state !== "open") refuse("This branch has no open change request.");
    return { file, request };
  }
}

function refuse(message: string): never {
  throw new CheckoutActionError("NOT_ALLOWED", message);
}

/** The latest one of a branch. */
function findRequest({ items }: ForgeFile, branch: string | null | undefined): ChangeRequest | undefined {
  return items.findLast(
    (item): item is ChangeRequest => item.kind === "change_request" && Boolean(branch) && item.headRefName === branch,
  );
}

/** Marks the change request of a pipeline that is over as ready to merge. */
function endPipeline(states: ForgeFile["states"], { id, status }: CheckPipeline): ForgeFile["states"] {
  const end = (state: ChangeRequestState): ChangeRequestState => {
    const facts = state.forgeSpecific as { pipelineId?: number } | undefined;
    if (facts?.pipelineId !== id) return state;
    return { ...state, forgeSpecific: { ...facts, pipelineStatus: status, detailedMergeStatus: "mergeable" } };
  };
  return Object.fromEntries(Object.entries(states).map(([number, state]) => [number, end(state)]));
}

/** Each forge says it in its own way. */
function withAutoMerge(state: ChangeRequestState, method: MergeMethod | null): ChangeRequestState {
  const facts = state.forgeSpecific as { forge: string } | undefined;
  const autoMergeRequest = method && { enabledAt: null, mergeMethod: method.toUpperCase(), enabledBy: null };
  if (!facts) {
    if (!state.github) refuse("This forge can't merge by itself.");
    return { ...state, github: { ...state.github, autoMergeRequest, viewerCanDisableAutoMerge: true } };
  }
  if (facts.forge === "gitea") refuse("This forge can't merge by itself.");
  const change =
    facts.forge === "gitlab"
      ? { mergeWhenPipelineSucceeds: method !== null }
      : { autoMergeRequest, viewerCanDisableAutoMerge: true };
  return { ...state, forgeSpecific: { ...facts, ...change } };
}
