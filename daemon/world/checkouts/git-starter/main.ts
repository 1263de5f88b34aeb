import { runGit } from "../run-git.ts";
import type { GitAnswer, GitOrder } from "./git-starter.ts";

/** Runs git for the daemon, and ends with it. */
process.on("message", async ({ id, run }: GitOrder) => {
  const answer: GitAnswer = { id, outcome: await runGit(run) };
  if (process.connected) process.send!(answer);
});
process.send!("ready");
