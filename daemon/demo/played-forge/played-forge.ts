import { join } from "node:path";
import { createSerialQueue } from "../../../src/base/serial-queue.ts";
import type { CheckoutPrStatus } from "../../../src/protocol/checkout-records.ts";
import { normalizeForge } from "../../../src/protocol/forge.ts";
import { FORGE_URL_GRAMMARS } from "../../../src/protocol/forge-links.ts";
import { isPipelineActiveStatus } from "../../../src/protocol/forge-statuses.ts";
import type {
  CheckoutCheckDetails,
  CheckPipeline,
  ForgeSearchItem,
  MergeMethod,
} from "../../../src/protocol/pull-request-messages.ts";
import { git } from "../../world/checkouts/git.ts";
import { ForgeError } from "../../world/forge/forge-error.ts";
import type {
  ForgeAccess,
  ForgeConnection,
  ForgeModule,
  ForgeSearch,
  FoundRequest,
  NewRequest,
  RequestDetails,
  RequestPlace,
  WantedMerge,
} from "../../world/forge/forge-module.ts";
import { JsonFile } from "../../world/json-file.ts";
import type { World } from "../../world/world.ts";
import { demoRemote, demoSite } from "../forge-items.ts";
import { ForgeFileSchema, type ChangeRequestState, type ForgeFile } from "./forge-file.ts";
import { moveOn } from "./pipeline.ts";
import { canMerge, mergeOnRemote } from "./remote-branches.ts";

type ChangeRequest = Extract<ForgeSearchItem, { kind: "change_request" }>;

const openFile = (home: string) => new JsonFile(join(home, "forge.json"), ForgeFileSchema);

/** What can be found on the played forge from now on. */
export async function writeForgeFile(
  home: string,
  file: Pick<ForgeFile, "authState" | "items"> & Partial<ForgeFile>,
): Promise<void> {
  await openFile(home).write({ states: {}, timelines: {}, checkDetails: {}, ...file });
}

/** From now on the demonstration's own remote is at home on a forge that a file stands in for; all others are real. */
export function playForge({ home, forge }: Pick<World, "home" | "forge">): void {
  forge.reserve(demoRemote, new PlayedForge(home));
}

/** It really merges: the demonstration's remote lies on this machine. */
class PlayedForge implements ForgeModule, ForgeConnection {
  readonly forges = ["github"] as const;
  readonly #file: ReturnType<typeof openFile>;
  readonly #remote: string;
  readonly #inTurn = createSerialQueue();

  constructor(home: string) {
    this.#file = openFile(home);
    this.#remote = join(home, "demo", "supper.git");
  }

  async findAccess(): Promise<ForgeAccess> {
    return (await this.#file.read()) ? "authenticated" : "cli_missing";
  }

  connect(): ForgeConnection {
    return this;
  }

  requestRef(number: number): string {
    return `refs/pull/${number}/head`;
  }

  async readProject(project: string) {
    return { project, parent: null, defaultBranch: "main" };
  }

  async findRequests(_project: string, branches: readonly string[]): Promise<FoundRequest[]> {
    const file = await this.#read();
    const requests = listRequests(file).filter(({ headRefName }) => branches.includes(headRefName ?? ""));
    const tips = requests.length > 0 ? await this.#readTips() : new Map<string, string>();
    return requests.toReversed().map((request) => describeFound(file, request, tips));
  }

  async readRequest({ number }: RequestPlace): Promise<RequestDetails> {
    const file = await this.#read();
    const request = findRequest(file, number);
    const found = describeFound(file, request, await this.#readTips());
    const status = await this.#describe(file, request);
    const facts = status.forgeSpecific as { pipelineStatus?: string } | undefined;
    return { found, status, isChanging: facts?.pipelineStatus === "running", isWaitingToMerge: false };
  }

  async readTimeline({ number }: RequestPlace) {
    const { items, error } = (await this.#read()).timelines[number] ?? { items: [], error: null };
    if (!error) return { items, truncated: false };
    const kind = error.kind === "not_found" ? "notFound" : error.kind === "forbidden" ? "forbidden" : "refused";
    throw new ForgeError(kind, error.message);
  }

  /** These pipelines don't really run: their jobs move on each time that they are asked for. */
  readCheckDetails(
    _project: string,
    { checkRunId, workflowRunId }: Parameters<ForgeConnection["readCheckDetails"]>[1],
  ) {
    return this.#inTurn(async (): Promise<CheckoutCheckDetails> => {
      const run = checkRunId ?? workflowRunId ?? 0;
      const file = await this.#read();
      const found = file.checkDetails[run];
      if (!found) throw new ForgeError("notFound", "The forge has nothing to say of this check.");
      const { pipeline } = found;
      if (!pipeline || !isPipelineActiveStatus(pipeline.status)) return found;
      const next = moveOn(pipeline);
      const isOver = !isPipelineActiveStatus(next.status);
      const moved = { ...found, pipeline: next };
      const states = isOver ? endPipeline(file.states, next) : file.states;
      await this.#file.write({ ...file, checkDetails: { ...file.checkDetails, [run]: moved }, states });
      // A pipeline that is over is not asked for again, so its end has to show now.
      return isOver ? moved : found;
    });
  }

  async search(_project: string, { text, limit, kinds }: ForgeSearch): Promise<ForgeSearchItem[]> {
    const words = text.toLowerCase().split(/\s+/).filter(Boolean);
    const isFound = ({ kind, number, title, body }: ForgeSearchItem) =>
      kinds.includes(kind) &&
      words.every((word) => `${number}` === word || `${title}\n${body}`.toLowerCase().includes(word));
    return (await this.#read()).items.filter(isFound).slice(0, limit);
  }

  async findByNumber(_project: string, number: number, kinds: ForgeSearch["kinds"]): Promise<ForgeSearchItem[]> {
    return (await this.#read()).items.filter((item) => item.number === number && kinds.includes(item.kind));
  }

  create(projectPath: string, { head: headRefName, base: baseRefName, title, body }: NewRequest) {
    return this.#inTurn(async () => {
      const file = await this.#read();
      const number = Math.max(0, ...file.items.map((item) => item.number)) + 1;
      const url = `${demoSite}/${projectPath}${FORGE_URL_GRAMMARS.github.changeRequestInfix}${number}`;
      const said = { number, title, body, url, state: "open", labels: [] };
      const item = { kind: "change_request" as const, forge: "github", ...said, projectPath, baseRefName, headRefName };
      await this.#file.write({ ...file, items: [...file.items, item] });
      return { number, url };
    });
  }

  merge({ number }: RequestPlace, { method, commit }: WantedMerge): Promise<void> {
    return this.#inTurn(async () => {
      const file = await this.#read();
      const request = findRequest(file, number);
      const { title, headRefName: head = "", baseRefName: base = "" } = request;
      if (commit !== (await this.#readTips()).get(head ?? ""))
        throw new ForgeError("moved", "The branch has other commits.");
      const message = `${title} (#${number})`;
      await mergeOnRemote(this.#remote, { base: base ?? "", head: head ?? "", method, message });
      const items = file.items.map((item) => (item === request ? { ...item, state: "merged" } : item));
      await this.#file.write({ ...file, items });
    });
  }

  /** It says from now on that it would merge by itself. It has no checks to wait for, so it never does. */
  mergeWhenReady(place: RequestPlace, { method }: WantedMerge): Promise<void> {
    return this.#setAutoMerge(place, method);
  }

  cancelMerge(place: RequestPlace): Promise<void> {
    return this.#setAutoMerge(place, null);
  }

  #setAutoMerge({ number }: RequestPlace, method: MergeMethod | null): Promise<void> {
    return this.#inTurn(async () => {
      const file = await this.#read();
      const state = file.states[number] ?? (await this.#judge(findRequest(file, number)));
      const states = { ...file.states, [number]: withAutoMerge(state, method) };
      await this.#file.write({ ...file, states });
    });
  }

  async #read(): Promise<ForgeFile> {
    const file = await this.#file.read();
    if (!file || file.authState === "cli_missing") throw new ForgeError("missing", "There is no forge here.");
    if (file.authState === "unauthenticated") throw new ForgeError("signedOut", "Nobody is signed in.");
    if (file.authState !== "authenticated") throw new ForgeError("unreachable", "The forge can't be reached.");
    return file;
  }

  /** The last commits of the remote's branches. */
  async #readTips(): Promise<ReadonlyMap<string, string>> {
    const format = "--format=%(refname:lstrip=2)%00%(objectname)";
    const listed = await git(this.#remote, ["for-each-ref", format, "refs/heads"]).catch(() => "");
    return new Map(listed.split("\n").map((line) => line.split("\0") as [string, string]));
  }

  async #describe({ states }: ForgeFile, request: ChangeRequest): Promise<CheckoutPrStatus> {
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
      ...(states[number] ?? (await this.#judge(request))),
    };
  }

  async #judge({ state, baseRefName, headRefName }: ChangeRequest): Promise<ChangeRequestState> {
    const branches = { base: baseRefName ?? "", head: headRefName ?? "" };
    const isReady = state === "open" && (await canMerge(this.#remote, branches));
    const methods = { mergeCommitAllowed: true, squashMergeAllowed: true, rebaseMergeAllowed: true };
    return {
      isDraft: false,
      mergeable: isReady ? "MERGEABLE" : state === "open" ? "CONFLICTING" : "UNKNOWN",
      checks: [],
      forgeSpecific: { forge: "github", mergeStateStatus: isReady ? "CLEAN" : "DIRTY", repository: methods },
    };
  }
}

const listRequests = ({ items }: ForgeFile) => items.filter((item) => item.kind === "change_request");

function describeFound({ states }: ForgeFile, request: ChangeRequest, tips: ReadonlyMap<string, string>): FoundRequest {
  const { number, state, projectPath = "", headRefName, baseRefName } = request;
  const [headCommit = "", base = ""] = [headRefName, baseRefName].map((name) => tips.get(name ?? ""));
  return {
    project: projectPath,
    number,
    state: state === "open" || state === "merged" ? state : "closed",
    headRefName: headRefName ?? "",
    headCommit,
    version: JSON.stringify([request, states[number], headCommit, base]),
  };
}

function findRequest(file: ForgeFile, number: number): ChangeRequest {
  const request = listRequests(file).find((item) => item.number === number);
  if (!request) throw new ForgeError("notFound", `There is no change request ${number}.`);
  return request;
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
  const refusal = new ForgeError("refused", "This forge can't merge by itself.");
  if (!facts) {
    if (!state.github) throw refusal;
    return { ...state, github: { ...state.github, autoMergeRequest, viewerCanDisableAutoMerge: true } };
  }
  if (facts.forge === "gitea") throw refusal;
  const change =
    facts.forge === "gitlab"
      ? { mergeWhenPipelineSucceeds: method !== null }
      : { autoMergeRequest, viewerCanDisableAutoMerge: true };
  return { ...state, forgeSpecific: { ...facts, ...change } };
}
