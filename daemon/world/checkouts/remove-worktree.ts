import { rm } from "node:fs/promises";
import { git } from "./git.ts";

/** The folder and what git knows of it, also where one of the two is there only in part. The branch stays. */
export async function removeWorktree(root: string, directory: string): Promise<void> {
  await rm(directory, { recursive: true, force: true });
  await forgetWorktree(root, directory);
}

/**
 * For one whose folder is gone. Git could forget all of those at once, but the folder of another may lie on a disk that
 * comes back.
 */
export async function forgetWorktree(root: string, directory: string): Promise<void> {
  // Said twice, it also takes one that git was still making. It fails where git has never heard of the folder.
  await git(root, ["worktree", "remove", "--force", "--force", directory]).catch(() => {});
}
