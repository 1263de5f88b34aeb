import { join } from "node:path";
import { z } from "zod";
import { Listeners } from "../../../src/base/listeners.ts";
import { WorkspaceSetupSnapshotSchema, type WorkspaceSetupSnapshot } from "../../../src/protocol/workspace-records.ts";
import { JsonFile } from "../json-file.ts";
import { SetupRun } from "./setup-run.ts";
import type { Workspaces } from "./workspaces.ts";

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
  }

  find(workspaceId: string): WorkspaceSetupSnapshot | undefined {
    return this.#runs.get(workspaceId)?.snapshot ?? this.#results.get(workspaceId);
  }

  /** Runs nothing: the code comes from elsewhere, and someone has to look at it first. */
  block(workspaceId: string, blockedSource: NonNullable<WorkspaceSetupSnapshot["blockedSource"]>): void {
    const { directory, branch } = this.#workspaces.get(workspaceId);
    const place = { worktreePath: directory, branchName: branch ?? "" };
    const detail = { type: "worktree_setup" as const, ...place, log: "", commands: [] };
    this.#tell(workspaceId, { status: "blocked", detail, error: null, blockedSource });
  }

  /** Begins a run, and doesn't wait for it. Throws where there can be none. */
  start(workspaceId: string): void {
    const { isWorktree, archivedAt, ...place } = this.#workspaces.get(workspaceId);
    if (!isWorktree || archivedAt) throw new Error("Only a worktree that is in use can be set up.");
    if (this.find(workspaceId)?.status === "running") throw new Error("The setup is running already.");
    if (this.#isClosed) return;
    const run = new SetupRun(place, (snapshot) => {
      this.#tell(workspaceId, snapshot);
      const mayHaveWritten = snapshot.status !== "running" && snapshot.detail.commands.length > 0;
      if (mayHaveWritten && !this.#isClosed) void this.#workspaces.readCheckout(workspaceId);
    });
    this.#runs.set(workspaceId, run);
  }

  async stop(workspaceId: string): Promise<void> {
    await this.#runs.get(workspaceId)?.stop();
  }

  async close(): Promise<void> {
    this.#isClosed = true;
    await Promise.all([...this.#runs.values()].map((run) => run.stop()));
    await this.#file.written;
  }

  #tell(workspaceId: string, snapshot: WorkspaceSetupSnapshot): void {
    this.changes.call({ workspaceId, ...snapshot });
    if (snapshot.status === "running") return;
    this.#forgetArchived();
    this.#results.set(workspaceId, snapshot);
    this.#file
      .write(Object.fromEntries(this.#results))
      .catch((error: unknown) => console.warn("[Setups] A result could not be kept", error));
  }

  /** Their logs can be long. What waits to be allowed has none, and still waits when the workspace comes back. */
  #forgetArchived(): void {
    for (const id of this.#results.keys()) {
      const isNeeded = ["blocked", "running"].includes(this.find(id)!.status);
      if (isNeeded || this.#workspaces.directory.get(id)) continue;
      this.#results.delete(id);
      this.#runs.delete(id);
    }
  }
}
