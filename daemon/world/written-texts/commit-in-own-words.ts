import { joinRun } from "../../../src/base/join-run.ts";
import { commit } from "../checkouts/change-checkout.ts";
import type { World } from "../world.ts";
import { describeChanges } from "./describe-changes.ts";
import { findLatestProvider, findProjectRoot, joinParts, show, tellInstructions, tellStyle } from "./material.ts";

/** In milliseconds: somebody waits for the commit. */
const longestWait = 8000;
const longestSubject = 120;
const longestMessage = 3000;
const mostLines = 40;

const task =
  "Write the message of a git commit: one line of at most 72 characters that says what the change does. Add an empty " +
  "line and more words below it only where the project wants that.";

/** Commits under a message of the host's own. Who presses again meanwhile, on whatever device, gets the same commit. */
export function commitInOwnWords(
  world: World,
  cwd: string,
  wishes: { branch: string | null; addAll: boolean },
): Promise<void> {
  const write = () => writeMessage(world, cwd);
  return joinRun(world.checkouts.commits, cwd, () => commit(cwd, { ...wishes, write }));
}

/** For what is staged. */
function writeMessage(world: World, cwd: string): Promise<string | undefined> {
  return world.questions.ask({
    async tell() {
      const [instructions, style, changes] = await Promise.all([
        findProjectRoot(cwd).then((root) => tellInstructions(root, "commitMessage")),
        tellStyle(cwd),
        describeChanges(cwd, "--cached"),
      ]);
      return joinParts(task, instructions, style, show("changes", changes));
    },
    provider: findLatestProvider(world, cwd),
    time: longestWait,
    read: readMessage,
  });
}

function readMessage(words: string): string {
  const lines = words.split("\n");
  if (lines[0]!.length > longestSubject || lines.length > mostLines || words.length > longestMessage) {
    throw new Error("The answer is too long for a commit message.");
  }
  return words;
}
