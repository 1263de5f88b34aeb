import { runGit } from "../run-git.ts";
import type { GitAnswer, GitOrder } from "./git-starter.ts";

/** Runs git for the daemon, and ends with it. */
process.on("message", async ({ id, run }: GitOrder) => {
  const answer: GitAnswer = { id, outcome: await runGit(run) };
  if (process.connected) process.send!(answer);
});
// Ctrl-C in the daemon's terminal reaches this process too, but the daemon still needs git to come to its end. Git itself
// does not inherit this.
for (const signal of ["SIGINT", "SIGHUP"]) process.on(signal, () => {});
process.send!("ready");
