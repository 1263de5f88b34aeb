import { join } from "node:path";
import { setTimeout } from "node:timers/promises";
import { z } from "zod";
import { Listeners } from "../../../src/base/listeners.ts";
import { WorkspaceSetupSnapshotSchema, type WorkspaceSetupSnapshot } from "../../../src/protocol/workspace-records.ts";
import { findStrangersFolder, noteStrangersFolder } from "../checkouts/strangers-folders.ts";
import { JsonFile } from "../json-file.ts";
import type { Project } from "./projects.ts";
import { findRequestBelow, keepAllowed } from "./requests-below.ts";
import { SetupRun } from "./setup-run.ts";
import type { Workspace } from "./workspace.ts";
import type { Workspaces } from "./workspaces.ts";
import { describeWorktree } from "./worktree-environment.ts";

export type BlockedSource = NonNullable<WorkspaceSetupSnapshot["blockedSource"]>;

/** In milliseconds from a setup's beginning: how long agents wait for it. */
const longestWait = 5 * 60_000;

/** By workspace. */
const SetupFileSchema = z.record(z.string(), WorkspaceSetupSnapshotSchema);

/** How the worktrees are made ready for work: the latest run of each that is in use. */
export class Setups {
  readonly changes = new Listeners<{ workspaceId: string } & WorkspaceSetupSnapshot>();
  readonly #workspaces: Workspaces;
  readonly #runs = new Map<string, SetupRun>();
  readonly #file: JsonFile<typeof SetupFileSchema>;
  /** How the last run of each has ended, or that it waits for someone to allow it. */
  readonly #results: Map<string, WorkspaceSetupSnapshot>;
  #isClosed = false;

  static async open(home: string, workspaces: Workspaces): Promise<Setups> {
    const file = new JsonFile(join(home, "workspace-setups.json"), SetupFileSchema);
    return new Setups(workspaces, file, (await file.readIfSound()) ?? {});
  }

  private constructor(
    workspaces: Workspaces,
    file: JsonFile<typeof SetupFileSchema>,
    results: z.infer<typeof SetupFileSchema>,
  ) {
    this.#workspaces = workspaces;
    this.#file = file;
    this.#results = new Map(Object.entries(results));
    this.#forgetArchived();
    for (const [workspaceId, { status, detail }] of this.#results)
      if (status === "blocked") noteStrangersFolder({ path: detail.worktreePath, workspaceId, isBlocked: true });
  }

  /** All workspaces in the folder of a stranger's code have the same. */
  find(workspaceId: string): WorkspaceSetupSnapshot | undefined {
    return this.#findOwn(this.#findKeeper(workspaceId));
  }

  /** The open workspaces that have the same setup as this one, and itself. */
  listSharers(workspaceId: string): string[] {
    const { worktreePath } = this.#findOwn(workspaceId)?.detail ?? {};
    if (!worktreePath || !findStrangersFolder(worktreePath)) return [workspaceId];
    const others = this.#workspaces.directory.entries.map(({ id }) => id).filter((id) => id !== workspaceId);
    return [workspaceId, ...others.filter((id) => this.#findKeeper(id) === workspaceId)];
  }

  /**
   * Whether the code comes from elsewhere, and nobody has had the setup run yet. Until then the daemon runs nothing of the
   * branch by itself, no hook of git's either. This holds for all workspaces in its folder, for an archived one as well,
   * and when it comes back.
   */
  isBlocked(workspaceId: string): boolean {
    return this.find(workspaceId)?.status === "blocked";
  }

  /**
   * Where a branch or commit comes from, as long as that waits to be allowed. It may be the branch of a blocked workspace, or
   * another one that was begun there or has merged it.
   */
  async findBlockedSource({ id: projectId, root }: Project, name: string): Promise<BlockedSource | undefined> {
    const known = this.#workspaces.inProject(projectId).flatMap(({ id }) => this.#findOwn(id) ?? []);
    const sources = known.flatMap(({ blockedSource }) => blockedSource ?? []);
    const own = known.find(({ detail, blockedSource }) => blockedSource && detail.branchName === name);
    if (own || sources.length === 0) return own?.blockedSource;
    const numbers = sources.map(({ number }) => number);
    const waiting = known.flatMap(({ detail, blockedSource }) => (blockedSource ? detail.branchName : []));
    const below = await findRequestBelow(root, name || "HEAD", numbers, waiting);
    return sources.find(({ number }) => number === below);
  }

  /** To be called before there is the workspace, so that the daemon's end in between can't let it through. */
  async block(
    { id, directory, branch }: Pick<Workspace, "id" | "directory" | "branch">,
    blockedSource: BlockedSource,
  ): Promise<void> {
    const place = { worktreePath: directory, branchName: branch ?? "" };
    const detail = { type: "worktree_setup" as const, ...place, log: "", commands: [] };
    const snapshot = { status: "blocked" as const, detail, error: null, blockedSource };
    // A workspace that could not be made, and had the same folder, would still wait there after the next start.
    for (const [other, { detail: others }] of this.#results)
      if (others.worktreePath === directory) this.#results.delete(other);
    this.#runs.delete(id); // It comes back, and had a setup of its own.
    this.#results.set(id, snapshot);
    noteStrangersFolder({ path: directory, workspaceId: id, isBlocked: true });
    await this.#save();
    this.changes.call({ workspaceId: id, ...snapshot });
  }

  /**
   * Begins a run, and doesn't wait for it. Throws where there can be none. In the folder of a stranger's code it allows
   * what that brings along.
   */
  start(workspaceId: string): void {
    const { isWorktree, archivedAt, ...own } = this.#workspaces.get(workspaceId);
    const keeper = this.#findKeeper(workspaceId);
    const { status, detail } = this.#findOwn(keeper) ?? {};
    // Others can be opened in the folder of a stranger's code, which is a worktree all the same.
    const place = isWorktree ? own : detail && { directory: detail.worktreePath, branch: detail.branchName };
    if (archivedAt || !place) throw new Error("Only a worktree that is in use can be set up.");
    if (status === "running") throw new Error("The setup is running already.");
    if (this.#isClosed) return;
    // The workspace that the folder was made for may be put away, while others go on in it.
    const id = this.#workspaces.directory.get(keeper) ? keeper : workspaceId;
    if (id !== keeper) this.#results.delete(keeper);
    if (findStrangersFolder(place.directory)) {
      noteStrangersFolder({ path: place.directory, workspaceId: id, isBlocked: false });
      keepAllowed(place.directory, id).catch((error: unknown) => console.error("[Setups]", error));
    }
    const { projectRootPath } = this.#workspaces.describe(workspaceId);
    const run = new SetupRun(place, describeWorktree(projectRootPath, place), (snapshot) => {
      this.#tell(id, snapshot);
      const mayHaveWritten = snapshot.status !== "running" && snapshot.detail.commands.length > 0;
      if (mayHaveWritten && !this.#isClosed) void this.#workspaces.readCheckout(id);
    });
    this.#runs.set(id, run);
  }

  /** For an agent that is about to begin: resolves when the setup is over, has taken too long, or the signal comes. */
  async settle(workspaceId: string, signal: AbortSignal): Promise<void> {
    const run = this.#runs.get(this.#findKeeper(workspaceId));
    const rest = run ? run.startedAt + longestWait - Date.now() : 0;
    if (run?.snapshot.status !== "running" || rest <= 0) return;
    const over = new AbortController();
    const timeUp = setTimeout(rest, undefined, { signal: AbortSignal.any([signal, over.signal]) }).catch(() => {});
    await Promise.race([run.done, timeUp]);
    over.abort();
  }

  /** What an agent has to know before it blames its own work for what the setup has left undone. */
  describeTrouble(workspaceId: string): string {
    const { status, detail, error } = this.find(workspaceId) ?? {};
    if (status === "running")
      return "The commands that make this worktree ready for work still run. Something may be missing yet.";
    if (status !== "failed") return "";
    const command = detail?.commands.at(-1)?.command;
    return `Not all commands that make this worktree ready for work have succeeded, so something may be missing. ${command ? `The last was \`${command}\`. ` : ""}${error}`;
  }

  async stop(workspaceId: string): Promise<void> {
    await this.#runs.get(workspaceId)?.stop();
  }

  async close(): Promise<void> {
    this.#isClosed = true;
    await Promise.all([...this.#runs.values()].map((run) => run.stop()));
    await this.#file.written;
  }

  #findOwn(workspaceId: string): WorkspaceSetupSnapshot | undefined {
    return this.#runs.get(workspaceId)?.snapshot ?? this.#results.get(workspaceId);
  }

  /** The workspace whose setup this one has: in the folder of a stranger's code that of the first. */
  #findKeeper(workspaceId: string): string {
    if (this.#findOwn(workspaceId) || !this.#workspaces.has(workspaceId)) return workspaceId;
    return findStrangersFolder(this.#workspaces.get(workspaceId).directory)?.workspaceId ?? workspaceId;
  }

  #tell(workspaceId: string, snapshot: WorkspaceSetupSnapshot): void {
    this.changes.call({ workspaceId, ...snapshot });
    if (snapshot.status === "running") return;
    this.#forgetArchived();
    this.#results.set(workspaceId, snapshot);
    this.#save().catch((error: unknown) => console.warn("[Setups] A result could not be kept", error));
  }

  #save(): Promise<void> {
    return this.#file.write(Object.fromEntries(this.#results));
  }

  /** Their logs can be long. What waits to be allowed has none, and still waits when the workspace comes back. */
  #forgetArchived(): void {
    for (const id of this.#results.keys()) {
      const isNeeded = ["blocked", "running"].includes(this.#findOwn(id)!.status);
      if (isNeeded || this.#workspaces.directory.get(id)) continue;
      this.#results.delete(id);
      this.#runs.delete(id);
    }
  }
}
