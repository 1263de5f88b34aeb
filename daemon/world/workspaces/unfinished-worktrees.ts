import { join } from "node:path";
import { z } from "zod";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { createSerialQueue } from "../../../src/base/serial-queue.ts";
import { git } from "../checkouts/git.ts";
import { removeWorktree } from "../checkouts/remove-worktree.ts";
import { JsonFile } from "../json-file.ts";

const UnfinishedWorktreeSchema = z.object({
  /** Of the repository. */
  root: z.string(),
  directory: z.string(),
  /** A branch that is made with it, and the commit at which it begins. */
  newBranch: z.object({ name: z.string(), commit: z.string() }).optional(),
});
export type UnfinishedWorktree = z.infer<typeof UnfinishedWorktreeSchema>;
const FileSchema = z.array(UnfinishedWorktreeSchema);

/**
 * The worktrees whose workspace is not on the disk yet. What fails is taken away at once, and what the daemon's end has cut
 * short at its next start: no client knows of it yet, and the one that wanted it asks again.
 */
export class UnfinishedWorktrees {
  readonly #file: JsonFile<typeof FileSchema>;
  readonly #unfinished: Map<string, UnfinishedWorktree>;
  readonly #inTurn = createSerialQueue();

  /** `known` are the folders of the workspaces that are there. */
  static async open(home: string, known: ReadonlySet<string>): Promise<UnfinishedWorktrees> {
    const file = new JsonFile(join(home, "unfinished-worktrees.json"), FileSchema);
    const left = (await file.readIfSound()) ?? [];
    for (const worktree of left) if (!known.has(worktree.directory)) await remove(worktree);
    if (left.length > 0) await file.write([]).catch((error: unknown) => console.error("[Worktrees]", error));
    return new UnfinishedWorktrees(file);
  }

  private constructor(file: JsonFile<typeof FileSchema>) {
    this.#file = file;
    this.#unfinished = new Map();
  }

  /** `choose` is told of the others, since git may know nothing yet of their names. It runs for one at a time. */
  begin<Worktree extends UnfinishedWorktree>(
    choose: (others: UnfinishedWorktree[]) => Promise<Worktree>,
  ): Promise<Worktree> {
    return this.#inTurn(async () => {
      const worktree = await choose([...this.#unfinished.values()]);
      this.#unfinished.set(worktree.directory, worktree);
      try {
        await this.#save();
      } catch (error) {
        this.#unfinished.delete(worktree.directory);
        throw error;
      }
      return worktree;
    });
  }

  /** Never fails: a worktree whose workspace is there is left alone at the next start, also while it is listed here. */
  async end(directory: string): Promise<void> {
    this.#unfinished.delete(directory);
    await this.#save().catch((error: unknown) => console.error("[Worktrees]", error));
  }

  /** Takes away whatever there is of it by now. Never fails. */
  async undo(directory: string): Promise<void> {
    const worktree = this.#unfinished.get(directory);
    if (!worktree) return;
    await remove(worktree);
    await this.end(directory);
  }

  #save(): Promise<void> {
    return this.#file.write([...this.#unfinished.values()]);
  }
}

/** The branch is deleted only while it has no new commits. */
async function remove({ root, directory, newBranch }: UnfinishedWorktree): Promise<void> {
  try {
    await removeWorktree(root, directory);
    if (newBranch) await git(root, ["update-ref", "-d", `refs/heads/${newBranch.name}`, newBranch.commit]);
  } catch (error) {
    console.warn(`[Worktrees] ${directory}: ${toErrorMessage(error)}`);
  }
}
