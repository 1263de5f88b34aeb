import { Listeners } from "../../../src/base/listeners.ts";
import type { WorkspaceSetupSnapshot } from "../../../src/protocol/workspace-records.ts";
import { SetupRun } from "./setup-run.ts";
import type { Workspaces } from "./workspaces.ts";

/** How the worktrees are made ready for work: the latest run of each since the daemon started. */
export class Setups {
  readonly changes = new Listeners<{ workspaceId: string } & WorkspaceSetupSnapshot>();
  readonly #workspaces: Workspaces;
  readonly #runs = new Map<string, SetupRun>();
  #isClosed = false;

  constructor(workspaces: Workspaces) {
    this.#workspaces = workspaces;
  }

  find(workspaceId: string): WorkspaceSetupSnapshot | undefined {
    return this.#runs.get(workspaceId)?.snapshot;
  }

  /** Begins a run, and doesn't wait for it. Throws where there can be none. */
  start(workspaceId: string): void {
    const { isWorktree, archivedAt, ...place } = this.#workspaces.get(workspaceId);
    if (!isWorktree || archivedAt) throw new Error("Only a worktree that is in use can be set up.");
    if (this.find(workspaceId)?.status === "running") throw new Error("The setup is running already.");
    if (this.#isClosed) return;
    const run = new SetupRun(place, (snapshot) => {
      this.changes.call({ workspaceId, ...snapshot });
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
  }
}
