/*
 * Plays a turn that reads, runs a command, begins an answer and then ends by throwing a
 * `TurnFailure`.
 */
import { TurnFailure, type Script } from "../world/agents/turn.ts";
import { read, run } from "./tools.ts";

/** Gets some way into its work, and then the provider gives up. */
export const loseTheProvider: Script = async (turn) => {
  await turn.think("First what the project depends on, then what is newer.");
  await read(turn, "package.json");
  await run(turn, "node --version");
  // Stops in the middle of a word, so the failure three seconds later leaves half an answer
  // standing.
  await turn.say("The project has no dependencies of its own, so what is left is the version of Node that it asks fo");
  await turn.pause(3000);
  throw new TurnFailure("The provider is overloaded. Try again in a few minutes.", {
    code: "overloaded",
    diagnostic: "529 after 3 attempts, the last one 12 seconds ago",
  });
};
