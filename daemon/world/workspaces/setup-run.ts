import { toErrorMessage } from "../../../src/base/error-message.ts";
import type { WorkspaceSetupSnapshot } from "../../../src/protocol/workspace-records.ts";
import { readWorktreeCommands } from "./project-config.ts";
import { startCommand, type RunningCommand } from "./start-command.ts";
import type { Workspace } from "./workspace.ts";

type SetupCommand = WorkspaceSetupSnapshot["detail"]["commands"][number];

/** Of each command, in characters. What is cut is the beginning, since the end says why it failed. */
const longestLog = 30_000;
/** In milliseconds. What comes out meanwhile is told at one go. */
const restBetweenOutput = 100;

/** One go at making a worktree ready for work, with the commands that its own project file names. */
export class SetupRun {
  /** Never fails. */
  readonly done: Promise<void>;
  readonly startedAt = Date.now();
  readonly #place: Pick<Workspace, "directory" | "branch">;
  readonly #env: Record<string, string>;
  readonly #tell: (snapshot: WorkspaceSetupSnapshot) => void;
  readonly #commands: SetupCommand[] = [];
  #status: WorkspaceSetupSnapshot["status"] = "running";
  #error: string | null = null;
  #isTruncated = false;
  #running: RunningCommand | undefined;
  #news: NodeJS.Timeout | undefined;

  constructor(
    place: Pick<Workspace, "directory" | "branch">,
    env: Record<string, string>,
    tell: (snapshot: WorkspaceSetupSnapshot) => void,
  ) {
    this.#place = place;
    this.#env = env;
    this.#tell = tell;
    this.done = this.#runAll().then(
      () => this.#end("completed", null),
      (error: unknown) => this.#end("failed", toErrorMessage(error)),
    );
  }

  get snapshot(): WorkspaceSetupSnapshot {
    const { directory, branch } = this.#place;
    const detail = {
      type: "worktree_setup" as const,
      worktreePath: directory,
      branchName: branch ?? "",
      log: this.#commands.map(({ log }) => log).join(""),
      commands: this.#commands.map((command) => ({ ...command })),
      truncated: this.#isTruncated,
    };
    return { status: this.#status, detail, error: this.#error };
  }

  /** Resolves when nothing of it is at work any more. */
  async stop(): Promise<void> {
    this.#end("failed", "The setup was stopped before its end.");
    await this.#running?.stop();
    await this.done;
  }

  async #runAll(): Promise<void> {
    for (const command of await readWorktreeCommands(this.#place.directory, "setup")) {
      if (this.#status !== "running") return;
      await this.#run(command);
    }
  }

  async #run(command: string): Promise<void> {
    const { directory: cwd } = this.#place;
    const index = this.#commands.length + 1;
    const entry: SetupCommand = { index, command, cwd, log: "", status: "running", exitCode: null };
    this.#commands.push(entry);
    this.#tellNow();
    const started = performance.now();
    const hear = (text: string) => {
      if (this.#status !== "running") return;
      // Windows ends lines with both; a bare carriage return is a progress bar's.
      const log = (entry.log + text).replaceAll("\r\n", "\n");
      this.#isTruncated ||= log.length > longestLog;
      entry.log = log.slice(-longestLog);
      this.#news ??= setTimeout(() => this.#tellNow(), restBetweenOutput);
    };
    this.#running = startCommand(command, cwd, hear, this.#env);
    entry.exitCode = await this.#running.exitCode;
    this.#running = undefined;
    entry.durationMs = Math.round(performance.now() - started);
    if (entry.exitCode === null) throw new Error("The command was killed.");
    if (entry.exitCode !== 0) throw new Error(`The command ended with exit code ${entry.exitCode}.`);
    entry.status = "completed";
  }

  /** The first end holds: what is stopped fails a little later as well. */
  #end(status: "completed" | "failed", error: string | null): void {
    if (this.#status !== "running") return;
    this.#status = status;
    this.#error = error;
    for (const command of this.#commands) if (command.status === "running") command.status = "failed";
    this.#tellNow();
  }

  #tellNow(): void {
    clearTimeout(this.#news);
    this.#news = undefined;
    this.#tell(this.snapshot);
  }
}
